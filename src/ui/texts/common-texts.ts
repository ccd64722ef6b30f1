/** The few texts that the dialogs and controls of both halves show; the tables of texts hold them too. */
export const COMMON_TEXTS = {
  ok: '确定',
  cancel: '取消',
  search: '搜索',
  save: '保存',
  copy: '复制',
  wait: '处理中，请稍后...',
} as const
