/*
 * Guides the user through adding a home screen widget on Android, in four languages.
 */
import { section } from './catalogue'

/**
 * The numbers are written into the steps, so inserting one means renumbering those after it in all
 * four languages. Steps 2 and 3 depend on each other: the first opens the entry for Android
 * widgets, and the app is looked for inside it.
 */
export const widget = section({
  title: ['桌面小组件', '桌面小工具', 'Widgets', 'ウィジェット'],
  guide: [
    '如何将小组件添加到桌面：',
    '如何將小工具加入主畫面：',
    'How to add widgets to your home screen:',
    'ホーム画面にウィジェットを追加する方法：',
  ],
  addToDesktop: ['添加到桌面', '加入主畫面', 'Add to Home Screen', 'ホーム画面に追加'],
  android: {
    step1: [
      '1. 长按桌面空白处，点击“小组件”',
      '1. 長按主畫面空白處，點選「小工具」',
      '1. Touch and hold an empty spot on the home screen, then tap “Widgets”',
      '1. ホーム画面の何もない部分を長押しし、「ウィジェット」をタップします',
    ],
    step2: [
      '2. 在小组件列表中打开“安卓小组件”',
      '2. 在小工具清單中開啟「Android 小工具」',
      '2. Open “Android widgets” in the widget list',
      '2. ウィジェットの一覧で「Android ウィジェット」を開きます',
    ],
    step3: [
      '3. 找到闻笺，添加需要的小组件',
      '3. 找到聞箋（Voxiny），加入需要的小工具',
      '3. Find Voxiny and add a widget',
      '3. Voxiny を探し、ウィジェットを追加します',
    ],
    step4: [
      '4. 点击“完成”，即可从桌面快速打开闻笺',
      '4. 點選「完成」，即可從主畫面快速開啟聞箋',
      '4. Tap “Done”. Now you can open Voxiny right from your home screen.',
      '4. 「完了」をタップすると、ホーム画面から Voxiny をすぐに開けます',
    ],
  },
})
