/*
 * Greets a new user in four languages before the start button.
 */
import { section } from './catalogue'

/**
 * The line break belongs to the description in all four languages.
 */
export const onboarding = section({
  welcomeTitle: ['欢迎使用闻笺', '歡迎使用聞箋', 'Welcome to Voxiny', 'Voxiny へようこそ'],
  welcomeDescription: [
    '录音、转写、总结，一个应用就够了。\n每场会议，都有清晰的记录。',
    '錄音、轉寫、總結，一個 App 就夠了。\n每場會議，都有清楚的記錄。',
    'Record, transcribe and summarize in one place.\nNever miss what matters in a meeting.',
    '録音、文字起こし、要約をひとつのアプリで。\n会議の大切な話を聞き逃しません。',
  ],
  start: ['开始使用', '開始使用', 'Get started', 'はじめる'],
})
