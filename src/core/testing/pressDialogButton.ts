import { openDialog } from '../../platform/dialogs';

/** Answers the open dialog in a test that draws no screen; fails without such a dialog or button. */
export function pressDialogButton(text: string): void {
  const dialog = openDialog();
  const choice = dialog?.buttons.findIndex((button) => button.text === text) ?? -1;
  if (!dialog || choice < 0) throw new Error(`No open dialog has a button "${text}".`);
  dialog.answer(choice);
}
