import { useEffect, useRef } from 'react';

import { useLease } from '../../core/currentness/useLease';
import { isConfirmed } from '../../core/isConfirmed';
import { useLatest } from '../../navigation/useLatest';

export interface PublishTransitionOptions {
  scopeKey: string;
  fingerprint: string;
  /** There is input that no saved draft holds. */
  dirty: boolean;
  blocked: boolean;
  saving: boolean;
  save: () => Promise<boolean>;
}

/** Makes the change and answers whether it did. It asks `isCurrent` after each `await`. */
export type PublishChange = (isCurrent: () => boolean) => Promise<boolean>;

/** A question that is withdrawn counts as a no at once, so that nobody waits for its answer. */
const wantsToSave = (withdrawn: AbortSignal) =>
  Promise.race([
    isConfirmed('切换发布类型？', '保存当前草稿后再切换，稍后可返回继续编辑。', { text: '保存草稿并切换' }),
    new Promise<false>((resolve) => withdrawn.addEventListener('abort', () => resolve(false))),
  ]);

/** Runs a change of mode after saving the input, unless the form, its scope or the app's state moves meanwhile. */
export function useAndroidPublishTransition(options: PublishTransitionOptions) {
  const latest = useLatest(options);
  const lease = useLease([options.scopeKey]);
  const isRunning = useRef(false);
  const question = useRef<AbortController | null>(null);
  useEffect(() => () => question.current?.abort(), [lease]);

  return async (action: PublishChange): Promise<boolean> => {
    const { fingerprint, dirty, save } = latest.current;
    let isOwnSave = false;
    function isCurrent(): boolean {
      const now = latest.current;
      return (
        lease.isCurrent() && !now.blocked && (isOwnSave || !now.saving) && now.fingerprint === fingerprint
      );
    }
    if (isRunning.current || !isCurrent()) return false;

    isRunning.current = true;
    try {
      if (dirty) {
        question.current = new AbortController();
        if (!(await wantsToSave(question.current.signal)) || !isCurrent()) return false;
        // The form may still show this save as running when it has ended.
        isOwnSave = true;
        if (!(await save())) return false;
      }
      return isCurrent() && (await action(isCurrent));
    } finally {
      isRunning.current = false;
    }
  };
}
