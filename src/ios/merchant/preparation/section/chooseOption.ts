/*
 * Lets the owner pick one option in a dialog and puts its code into the draft, as an asking action
 * of the section.
 */
import { dialogs } from '../../../../platform/dialogs';
import type { Option } from '../identity/identityDocuments';
import type { Section } from './useSection';

export const captionOf = (options: Option[], chosen: string): string =>
  options.find(({ code }) => code === chosen)?.label ?? '请选择';

/** Asks for one of the options, and lets it change the draft. */
export function chooseOption<Draft>(
  { askAndAct, setDraft }: Section<Draft>,
  { options, ...question }: { title: string; message: string; options: Option[] },
  change: (draft: Draft, code: string) => Draft,
): void {
  let code = '';
  async function ask(): Promise<boolean> {
    const choices = options.map(({ label }) => ({ text: label }));
    const buttons = [...choices, { text: '取消', style: 'cancel' } as const];
    // The cancel button comes after the options, so with three of them its index 3 finds none,
    // just as -1 does for a dismissal.
    code = options[(await dialogs.show({ ...question, dismissible: true, buttons })) ?? -1]?.code ?? '';
    return code !== '';
  }
  askAndAct(ask, async () => setDraft((draft) => change(draft, code)));
}
