import { useEffect, useState } from 'react';

import type { OperationActions, RunningOperation } from '../core/currentness/createOperations';
import { useLatest } from '../navigation/useLatest';

/**
 * The save of a form, if the app's leaving has cut it short. Each return to the app waits for its end and looks with
 * `lookUp` what became of it. Until that is known, the form stays as it was and counts as cut short.
 */
export function useCutShortSave<Form extends object>(
  run: OperationActions['run'],
  form: Form | null,
  lookUp: (form: Form, running: RunningOperation) => Promise<string | void>,
) {
  const [left, setLeft] = useState<{ form: Form; save: Promise<unknown> } | null>(null);
  const cutShort = left?.form === form ? left : null;
  const look = () =>
    run(async (running) => {
      if (!cutShort) return;
      await cutShort.save.catch(() => {});
      const sentence = await lookUp(cutShort.form, running);
      if (running.isCurrent()) setLeft(null);
      return sentence;
    });

  const latest = useLatest({ cutShort, look });
  // Each stay in the foreground has a `run` of its own.
  useEffect(() => {
    if (latest.current.cutShort) void latest.current.look();
  }, [run, latest]);

  return {
    isCutShort: cutShort !== null,
    look,
    follow<Result>(save: Promise<Result>, { signal }: RunningOperation): Promise<Result> {
      signal.addEventListener('abort', () => form && setLeft({ form, save }));
      return save;
    },
  };
}
