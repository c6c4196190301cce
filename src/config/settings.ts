import type { HostSet, Region } from './hosts'

/**
 * What a build can be told through its environment or a `.env.local` file. Nothing has to be set:
 * the local service then plays every host, and an empty key leaves its feature off.
 */
const env: Partial<Record<string, string>> = import.meta.env

/** Bearer token of the export service, whoever is signed in. */
export const exportServiceToken = env.VITE_EXPORT_SERVICE_TOKEN ?? ''

/** What a push provider and the vendors of phones give an app. The local service asks for nothing. */
export const pushSettings = {
  appId: env.VITE_PUSH_APP_ID ?? '',
  appKey: env.VITE_PUSH_APP_KEY ?? '',
  /** Each vendor gets its channel, in this order. */
  vendors: {
    fcm: {
      senderId: env.VITE_FCM_SENDER_ID ?? '',
      applicationId: env.VITE_FCM_APPLICATION_ID ?? '',
      projectId: env.VITE_FCM_PROJECT_ID ?? '',
      apiKey: env.VITE_FCM_API_KEY ?? '',
    },
    xiaomi: { appId: env.VITE_XIAOMI_APP_ID ?? '', appKey: env.VITE_XIAOMI_APP_KEY ?? '' },
    huawei: {},
    honor: {},
    oppo: { appKey: env.VITE_OPPO_APP_KEY ?? '', appSecret: env.VITE_OPPO_APP_SECRET ?? '' },
    vivo: {},
  },
}

/** What the companies that can tell who somebody is call this app. The local service doesn't ask. */
export const vendorSettings = {
  oneClickAppId: env.VITE_ONE_CLICK_APP_ID ?? '',
  googleClientId: env.VITE_GOOGLE_CLIENT_ID ?? '',
}

/** Where people find help. A chat without an address leads to the contact page of the website. */
export const supportSettings = {
  email: env.VITE_SUPPORT_EMAIL ?? 'support@voxiny.example',
  wechatAppId: env.VITE_WECHAT_APP_ID ?? '',
  /** The company whose staff answers in WeChat. */
  wechatCompanyId: env.VITE_WECHAT_COMPANY_ID ?? '',
  wechatChatAddress: address(env.VITE_WECHAT_CHAT) ?? '',
  /** Until the service names another one. */
  lineChatAddress: address(env.VITE_LINE_CHAT) ?? '',
}

/** Whose pages pass a link on to somebody's contacts. */
export const shareHosts = {
  line: address(env.VITE_LINE_SHARE) ?? 'https://line.me',
  whatsapp: address(env.VITE_WHATSAPP_SHARE) ?? 'https://wa.me',
  telegram: address(env.VITE_TELEGRAM_SHARE) ?? 'https://t.me',
  x: address(env.VITE_X_SHARE) ?? 'https://x.com',
  linkedin: address(env.VITE_LINKEDIN_SHARE) ?? 'https://www.linkedin.com',
}

/** The longest recording or film that the service takes, in hours. */
export const longestImportHours = Number(env.VITE_LONGEST_IMPORT_HOURS) || 12

/** The app's page in the store that the build is for, which `VITE_CHANNEL` names: updates come from there. */
export const storeListingAddress = env.VITE_STORE_LISTING ?? ''

/** What introduces the app, by the language of the reader; "" for the page of the website. */
export const tutorialAddresses = {
  'zh-CN': address(env.VITE_TUTORIAL_ZH) ?? '',
  'ja-JP': address(env.VITE_TUTORIAL_JA) ?? '',
  other: address(env.VITE_TUTORIAL) ?? '',
}

/** The origin from which charts may load what draws them; "" when they bring all along. */
export const chartLibrary = address(env.VITE_CHART_LIBRARY) ?? ''

/** Where a backend keeps pictures whose keys begin with "app/web/origin/"; "" for the images host. */
export const privateFilesHost = address(env.VITE_PRIVATE_FILES) ?? ''

/** Addresses of another backend; the local service stands in for each that is missing. */
export const hostSettings: Record<Region, Partial<HostSet>> = {
  mainland: hostsNamed('VITE_MAINLAND'),
  international: hostsNamed('VITE_INTERNATIONAL'),
}

/** A topic of a log service. Events wait until all three are known. */
export interface LogTopic {
  /** The address of the service, without a trailing "/". */
  endpoint: string
  projectId: string
  topicId: string
}

/** Where analytics go when a build uses another backend. */
export const logTopicSettings: Record<Region, LogTopic> = {
  mainland: logTopicNamed('VITE_MAINLAND'),
  international: logTopicNamed('VITE_INTERNATIONAL'),
}

function logTopicNamed(prefix: string): LogTopic {
  return {
    endpoint: address(env[`${prefix}_LOGS`])?.replace(/\/+$/, '') ?? '',
    projectId: env[`${prefix}_LOGS_PROJECT`] ?? '',
    topicId: env[`${prefix}_LOGS_TOPIC`] ?? '',
  }
}

function hostsNamed(prefix: string): Partial<HostSet> {
  const setting = (name: string) => address(env[`${prefix}_${name}`])
  return {
    api: setting('API'),
    testApi: setting('TEST_API'),
    asr: setting('ASR'),
    testAsr: setting('TEST_ASR'),
    export: setting('EXPORT'),
    images: setting('IMAGES'),
    remoteConfig: setting('REMOTE_CONFIG'),
    h5: setting('H5'),
    website: setting('WEBSITE'),
    testWebsite: setting('TEST_WEBSITE'),
  }
}

/** Tokens travel to these addresses: only a service on this machine may do without encryption. */
export function address(setting = ''): string | undefined {
  if (!setting) return undefined
  const isEncrypted = /^(https|wss):\/\//.test(setting)
  const isThisMachine = /^(http|ws):\/\/(localhost|127\.0\.0\.1|\[::1\])(:\d+)?(\/|$)/.test(setting)
  if (isEncrypted || isThisMachine) return setting
  throw new Error(`The address ${setting} has to begin with https:// or wss://.`)
}
