/** The colours of the personal space, and the picture of its empty lists. */
export const personalWorkspaceTheme = {
  emptyImage: '',
  detailPreviewSkeleton: '#E6E8EF',
  loadingSkeleton: '#E6E8EF',
  detailPreviewBlue: '#C8DBFC',
  detailPreviewRoot: '#9EC2FF',
  accent: '#22282F',
  accentSoft: '#F4F5F5',
  onAccent: '#FFFFFF',
  background: '#F4F4F6',
  surface: '#FFFFFF',
  text: '#22282F',
  muted: '#898F9A',
  divider: '#DFE0E6',
  danger: '#E5484D',
  recordingActiveSurface: '#FDEDEC',
  recordingActiveAccent: '#E81B0F',
  destructiveAction: '#EF1408',
  cardStatusBackground: '#F4F6F6',
  cardStatusWarning: '#FFAB01',
  folderIconBackground: '#F4F5F5',
  backToTopIcon: '#333333',
  backToTopBorder: '#E5E5E5',
  glassSurface: 'rgba(255, 255, 255, 0.6)',
  glassBorder: 'rgba(34, 40, 47, 0.08)',
  progressThumb: '#22282F',
  transcriptHint: '#EDF3FF',
  chatBackground: '#F4F4F6',
  chatComposerBackground: '#FFFFFF',
  chatInputSurface: '#FFFFFF',
  chatInputBackdrop: '#F4F4F6',
  chatInputShadow: 'rgba(34, 40, 47, 0.04)',
  chatSecondary: '#737373',
  chatPlaceholder: '#B8B8B8',
  chatProcessText: '#666666',
  chatProcessMuted: '#9CA3AF',
  chatProcessFaint: '#D1D5DB',
  chatProcessSuccess: '#B6B6B6',
  chatProcessInfo: '#1062ED',
  chatProcessDanger: '#EF4444',
  chatProcessSurface: '#F4F6F8',
  chatReviewSuccess: '#0ABE55',
  chatReviewSuccessSurface: '#F0FBF0',
  chatReviewDanger: '#E51A0F',
  chatReviewDangerSurface: '#FDECEC',
  chatReviewWarning: '#F37318',
  chatReviewWarningSurface: '#FEF4ED',
  chatReviewInfoSurface: '#ECF2FE',
  todoBackground: '#F4F4F6',
  todoDateSelectedSurface: '#E4E7EB',
  todoAddSurface: '#F4F6F6',
  todoAddShadow: 'rgba(0, 0, 0, 0.1)',
  todoSecondary: '#737373',
  todoUnchecked: '#D1D1D1',
  todoSource: '#2979FF',
  todoSourceBackground: '#EDF3FF',
  todoReminder: '#12B76A',
  todoReminderBackground: '#ECFDF3',
  spaceAction: '#1062ED',
  spaceActionSoft: '#EDF3FF',
  spaceActionDisabled: '#A1C0FA',
  spaceBackground: '#F4F5F5',
  spaceSecondary: '#6B6B6B',
  spaceHandle: '#D1D1D1',
  spaceSuccess: '#06C05F',
  floatingShadow: 'rgba(34, 40, 47, 0.08)',
}

/** The colours of one space. A value: nobody changes a theme that was handed to them. */
export type WorkspaceTheme = Readonly<Record<Token, string>>
type Token = keyof typeof personalWorkspaceTheme

export type AccentSet = Pick<WorkspaceTheme, 'accent' | 'accentSoft' | 'onAccent'>

const defaultTeamAccent: AccentSet = {
  accent: '#1062ED',
  accentSoft: '#EDF3FF',
  onAccent: '#FFFFFF',
}

/** Any kind but "personal" gives the colours of a team space. */
export function resolveWorkspaceTheme(kind: string, accentSet = defaultTeamAccent): WorkspaceTheme {
  if (kind === 'personal') return { ...personalWorkspaceTheme }
  const { accent, accentSoft, onAccent } = accentSet
  const emptyImage = '/static/public/empty-team.png'
  return { ...personalWorkspaceTheme, accent, accentSoft, onAccent, emptyImage }
}

/** For chats: white, with the message field set off from it. */
export function withChatTheme(theme: WorkspaceTheme): WorkspaceTheme {
  return {
    ...theme,
    chatBackground: theme.surface,
    chatComposerBackground: theme.chatBackground,
    chatInputShadow: 'rgba(34, 40, 47, 0.14)',
  }
}

/** Tokens whose custom properties are not simply named after them. */
const propertiesOf: Partial<Record<Token, readonly string[]>> = {
  emptyImage: [],
  backToTopIcon: [],
  accent: ['--main-color'],
  accentSoft: ['--main-back-color'],
  background: ['--main-back-secondary-color', '--workspace-background'],
  text: ['--main-text-color'],
  muted: ['--main-text-secondary-color', '--main-text-alert-color'],
  divider: ['--main-line-color', '--mian-line-color', '--workspace-divider'],
}

/** For the style of a component's root element: styles read the colours from there. */
export function themeCssVariables(theme: WorkspaceTheme): Record<string, string> {
  const tokens = Object.keys(personalWorkspaceTheme) as Token[]
  return Object.fromEntries(
    tokens.flatMap((token) =>
      (propertiesOf[token] ?? [propertyNamedAfter(token)]).map((name) => [name, theme[token]]),
    ),
  )
}

const styles = new WeakMap<WorkspaceTheme, string>()

/** The same as one text, which browsers take faster: for the rows of long lists. */
export function themeStyle(theme: WorkspaceTheme): string {
  const known = styles.get(theme)
  if (known !== undefined) return known
  const variables = Object.entries(themeCssVariables(theme))
  const style = variables.map(([name, value]) => `${name}:${value}`).join(';')
  styles.set(theme, style)
  return style
}

function propertyNamedAfter(token: Token) {
  return `--workspace-${token.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}`
}
