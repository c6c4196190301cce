/*
 * Words for the system notification permission, with texts in the order Simplified Chinese,
 * Traditional Chinese, English, Japanese.
 */
import { section } from './catalogue'

/**
 * Both permission states have a description and a short status, so rewording one state means
 * changing two entries.
 */
export const notice = section({
  title: ['通知', '通知', 'Notifications', '通知'],
  systemPermissionTitle: [
    '系统通知权限',
    '系統通知權限',
    'System notification permission',
    '端末の通知設定',
  ],
  systemPermissionEnabledDesc: [
    '已开启，可接收重要通知',
    '已開啟，可接收重要通知',
    'Enabled, important updates can be received',
    '大切なお知らせを受け取れます',
  ],
  systemPermissionDisabledDesc: [
    '点击开启，不错过重要通知',
    '點此開啟，不錯過重要通知',
    "Tap to enable, don't miss important notifications",
    '大切なお知らせを見逃さないよう、タップしてオンにしてください',
  ],
  systemPermissionEnabledStatus: ['已开启', '已開啟', 'Enabled', 'オン'],
  systemPermissionDisabledStatus: ['点击开启', '點此開啟', 'Tap to enable', 'オンにする'],
})
