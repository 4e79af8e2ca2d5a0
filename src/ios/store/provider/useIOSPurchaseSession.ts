import { useEffect, useRef } from 'react';

import { useScoped } from '../../../core/currentness/useScoped';
import type { Check } from '../storeValues';
import { createPurchaseLock, sessionChanged } from './purchaseLock';

/** Answers what takes a check, which throws once the provider is gone or has another account or token. */
export function useIOSPurchaseSession(userId: string, credential: string): () => Check {
  const life = useRef({ mounted: true, generation: 0 }).current;
  useEffect(() => {
    life.mounted = true;
    return () => {
      life.mounted = false;
      life.generation += 1;
    };
  }, [life]);

  return useScoped([userId, credential], (isLatest) => () => {
    const noted = life.generation;
    return () => {
      if (!life.mounted || !isLatest() || noted !== life.generation) throw sessionChanged();
    };
  });
}

export const useIOSPurchaseOperation = (capture: () => Check) =>
  useScoped([capture], () => createPurchaseLock(capture));
