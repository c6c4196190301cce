/** First steps of the paths that belong to the current space; all others belong to the login. */
export const currentSpacePaths = new Set([
  'team',
  'audio',
  'audio-list',
  'audio-status',
  'audio-detail',
  'audio-update',
  'audio-delete',
  'audio-file',
  'retry-transcript',
  'retranscript',
  'translate',
  'folders',
  'todos',
  'share',
  'transcript',
  'cards',
  'marks',
  'attachments',
  'speaker-profiles',
  'export',
  'ai',
  'agent',
  'ai-default-questions',
])

/** Whoever calls these names the space: a recording goes to its own, wherever its user is by then. */
export const namedSpacePaths = new Set([
  'upload-v2',
  'tos',
  'network-download',
  'voice-input',
  'ws',
])
