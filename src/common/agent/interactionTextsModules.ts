import { section } from '../i18n/catalogue'

/** Proposed mind maps and to-dos, and the words that approve them. */
export const moduleTexts = section({
  mindmapPreview: [
    '预览思维导图修改',
    '預覽心智圖修改',
    'Preview mind map changes',
    'マインドマップの変更をプレビュー',
  ],
  mindmapReady: [
    '请确认更新后的思维导图',
    '請確認更新後的心智圖',
    'Review the updated mind map',
    '更新したマインドマップをご確認ください',
  ],
  mindmapDetails: ['查看修改详情', '查看修改詳情', 'View change details', '変更の詳細を見る'],
  mindmapChanges: ['节点修改：', '節點修改：', 'Node changes:', 'ノードの変更：'],
  mindmapNoChanges: ['节点没有变化', '節點沒有變化', 'No node changes', 'ノードに変更はありません'],

  todoPreview: [
    '预览待办修改',
    '預覽待辦修改',
    'Preview to-do changes',
    'タスクの変更をプレビュー',
  ],
  todoReady: [
    '请确认 {count} 条待办',
    '請確認 {count} 項待辦',
    'Review {count} proposed {count|to-do|to-dos}',
    'タスク{count}件をご確認ください',
  ],
  todoDetails: ['查看待办详情', '查看待辦詳情', 'View to-do details', 'タスクの詳細を見る'],
  todoChanges: ['本次更新的待办：', '這次更新的待辦：', 'To-dos in this update:', '今回のタスク：'],
  todoEmpty: ['暂无待办', '暫無待辦', 'No to-dos', 'タスクはありません'],
  fieldTitle: ['标题', '標題', 'Title', 'タイトル'],
  fieldContent: ['描述', '說明', 'Description', '説明'],
  fieldAssignee: ['负责人', '負責人', 'Assignee', '担当者'],
  fieldDeadline: ['截止日期', '截止日期', 'Due date', '期限'],
  fieldStatus: ['状态', '狀態', 'Status', '状態'],
  fieldPriority: ['优先级', '優先順序', 'Priority', '優先度'],
  low: ['低', '低', 'Low', '低'],
  medium: ['中', '中', 'Medium', '中'],
  high: ['高', '高', 'High', '高'],
  todoPending: ['待处理', '待處理', 'Pending', '未着手'],
  in_progress: ['进行中', '進行中', 'In progress', '進行中'],
  done: ['已完成', '已完成', 'Done', '完了'],

  confirmUpdate: ['确认更新', '確認更新', 'Confirm update', '更新を確定'],
  confirmCreate: ['确认创建', '確認建立', 'Confirm creation', '作成を確定'],
  confirmDeleteTodo: ['删除待办', '刪除待辦', 'Delete to-do', 'タスクを削除'],
  confirmAddNode: ['添加节点', '新增節點', 'Add node', 'ノードを追加'],
  confirmRenameNode: ['确认重命名', '確認重新命名', 'Confirm rename', '名前の変更を確定'],
  confirmMoveNode: ['确认移动', '確認移動', 'Confirm move', '移動を確定'],
  confirmDeleteNode: ['删除节点', '刪除節點', 'Delete node', 'ノードを削除'],
  confirmBatchNodes: ['应用批量修改', '套用批次修改', 'Apply batch changes', '一括変更を反映'],
  confirmReplaceTree: [
    '替换思维导图',
    '取代心智圖',
    'Replace mind map',
    'マインドマップを置き換える',
  ],
  keepNode: ['保留节点', '保留節點', 'Keep node', 'ノードを残す'],
})
