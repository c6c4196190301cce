import { openFiles } from '@/platform/files/files'
import { openPermissions } from '@/platform/permissions'
import { enterApp } from '@/platform/start/enterApp'
import { openStorage } from '@/platform/storage'

// The kit shares storage and files with the app, so it counts as a copy of it.
await enterApp()
await Promise.all([openStorage(), openFiles(), openPermissions()])
await import('./main')
