import { dialogs } from '../../platform/dialogs';

/** A question that a tap beside it doesn't close. */
export async function isAgreed(title: string, message: string, yes: string, no: string): Promise<boolean> {
  const buttons = [{ text: no, style: 'cancel' }, { text: yes }] as const;
  return (await dialogs.show({ title, message, dismissible: false, buttons })) === 1;
}
