import { dialogs } from '../platform/dialogs';
import type { DialogButton } from '../platform/ports';

/** Asks before something is done. A question that was closed without an answer is a no. */
export async function isConfirmed(
  title: string,
  message: string,
  yes: DialogButton,
  no = '取消',
): Promise<boolean> {
  const buttons: DialogButton[] = [{ text: no, style: 'cancel' }, yes];
  return (await dialogs.show({ title, message, dismissible: true, buttons })) === 1;
}
