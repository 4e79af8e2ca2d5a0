import { isConfirmed } from '../core/isConfirmed';

/** Asks whether unsaved edits may go. */
export const confirmAndroidDiscard = (): Promise<boolean> =>
  isConfirmed(
    '有未保存的内容',
    '离开会放弃当前未保存的编辑。可先返回编辑并保存草稿。',
    { text: '放弃并离开', style: 'destructive' },
    '继续编辑',
  );
