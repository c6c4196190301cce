import type { AgentStep, AgentToolCall } from '@/common/agent/agentRecords'
import type { AgentTexts } from '@/common/agent/agentTexts'
import type { designIconGlyphs } from '@/components/voxiny-icons/designIconGlyphs'

/** Of the tools that the assistant is known to use: what they are called, and how they look. */
const tools = new Map<string, { title: keyof AgentTexts; glyph: keyof typeof designIconGlyphs }>([
  ['read', { title: 'processTool_read', glyph: 'duquwenjian' }],
  ['write', { title: 'processTool_write', glyph: 'chuangjianwenjian' }],
  ['edit', { title: 'processTool_edit', glyph: 'bianjiwenjian' }],
  ['bash', { title: 'processTool_bash', glyph: 'zhihangjiaoben' }],
  ['resource_download', { title: 'processTool_resource_download', glyph: 'xiazaiziyuan' }],
  ['publish', { title: 'processTool_publish', glyph: 'fabuchanwu' }],
  ['api_search', { title: 'processTool_api_search', glyph: 'chazhaokeyongnengli' }],
  ['api_call', { title: 'processTool_api_call', glyph: 'tiaoyongjiekou' }],
  ['web_search', { title: 'processTool_web_search', glyph: 'lianwangsousuo' }],
  ['folder_list', { title: 'processFolderList', glyph: 'duquwenjianjiayuluyin' }],
  ['folder_plan', { title: 'processFolderPlan', glyph: 'yidongwenjiandaowenjianjia' }],
  ['recording_rename', { title: 'processRename', glyph: 'xiugailuyinmingcheng' }],
  ['ask_user', { title: 'processAskUser', glyph: 'qingqiuyonghuqueren' }],
])

const kindTitles = {
  tool: 'processKindTool',
  skill: 'processKindSkill',
  observation: 'processKindObservation',
} as const

/** Between what was done and what comes next. */
const nextStepMark = '；下一步：'

/**
 * What a step, or one of its calls, does. In the bare form a picture tells the tool, and only its
 * purpose is named.
 */
export function buildStepTitle(
  { capability, kind, title }: AgentStep,
  copy: AgentTexts,
  call?: AgentToolCall,
  isBare = false,
): string {
  const tool = call?.name ?? capability
  const known = tools.get(tool)
  const label = known ? copy[known.title] : tool || copy[kindTitles[kind]]
  const purpose = (call?.purpose || title).trim().split(nextStepMark).at(-1)?.trim() ?? ''
  if (!purpose || purpose === tool || purpose === label || isMachineText(purpose)) return label
  const detail = purpose.replace(/\s+/g, ' ')
  return isBare ? detail : `${label}：${detail}`
}

const isMachineText = (text: string) => /^[{["`]|response_body|mime_type/.test(text)

/** The picture of the tools that the steps use; "" where they did not only use tools. */
export function toolGlyphName(steps: readonly AgentStep[]): string {
  if (steps.some(({ kind }) => kind !== 'tool')) return ''
  const names = steps.flatMap(({ calls, capability }) =>
    calls.length ? calls.map(({ name }) => name) : [capability],
  )
  const [name = '', ...others] = new Set(names)
  return others.length ? 'duogongjutiaoyong' : (tools.get(name)?.glyph ?? 'tiaoyongjiekou')
}
