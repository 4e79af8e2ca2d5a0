import { dialogs } from '../platform/dialogs';

/** Asks whether unsaved edits may go. A question that was closed without an answer keeps them. */
export async function confirmAndroidDiscard(): Promise<boolean> {
  const answer = await dialogs.show({
    title: '有未保存的内容',
    message: '离开会放弃当前未保存的编辑。可先返回编辑并保存草稿。',
    dismissible: true,
    buttons: [
      { text: '继续编辑', style: 'cancel' },
      { text: '放弃并离开', style: 'destructive' },
    ],
  });
  return answer === 1;
}
