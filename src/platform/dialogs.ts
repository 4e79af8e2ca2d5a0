import { createListeners } from './listeners';
import type { DialogRequest, Dialogs } from './ports';
import { untilRestart } from './untilRestart';

export interface OpenDialog extends DialogRequest {
  /** The index of a button, or null for a dismissal. */
  answer: (choice: number | null) => void;
}

let waiting: readonly OpenDialog[] = [];
untilRestart({ clear: () => (waiting = []) });
const changes = createListeners<void>();

export const dialogs: Dialogs = {
  show: (request) =>
    new Promise((resolve) => {
      // Two quick presses ask one question. The newer one counts, as if the older had been dismissed.
      const isAsked = ({ title, message }: DialogRequest) =>
        title === request.title && message === request.message;
      waiting.find(isAsked)?.answer(null);
      const dialog: OpenDialog = {
        ...request,
        answer(choice) {
          waiting = waiting.filter((other) => other !== dialog);
          changes.emit();
          resolve(choice);
        },
      };
      waiting = [...waiting, dialog];
      changes.emit();
    }),
};

/** Closes every dialog that offers a choice, unanswered. What merely tells something stays. */
export function withdrawQuestions(): void {
  for (const dialog of waiting) if (dialog.buttons.length > 1) dialog.answer(null);
}

/** The dialog on the screen; later ones wait until it is answered. */
export const openDialog = (): OpenDialog | null => waiting[0] ?? null;
export const onDialogChange = changes.add;
