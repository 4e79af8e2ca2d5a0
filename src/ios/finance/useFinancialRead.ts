import { useRef } from 'react';

import { useLease } from '../../core/currentness/useLease';
import {
  type FinancialGate,
  type FinancialSession,
  readFinancial,
} from '../../core/finance/financialRequest';
import { isAccessRefusal } from '../../core/request/apiError';
import { useReading } from '../../core/useReading';
import { useIOSRouteFocus } from '../../ui/ios/routeContext';
import { readFailure } from '../failureSentences';

export interface FinancialRead<T> {
  /** The read's identity. It holds the token, so it must not become a React key. */
  key: string;
  loaded: boolean;
  data: T | null;
  error: string;
  refresh: () => void;
}

export interface FinancialReadOptions {
  key?: string;
  isCurrent?: () => boolean;
  onAuthorizationDenied?: () => void;
}

/** Money is only read and shown while the route is focused and the app is in front. */
export function useFinancialFocus(): boolean {
  return useLease([], { active: useIOSRouteFocus().focused }).active;
}

/** One read between two proofs of access. It's blank out of sight, and made again at every return. */
export function useFinancialRead<T>(
  scope: FinancialSession,
  gate: FinancialGate,
  path: string,
  parse: (reply: unknown) => T,
  options?: FinancialReadOptions,
): FinancialRead<T> {
  const focused = useFinancialFocus();
  const key = JSON.stringify([scope, gate, path, ...(options ? [options.key] : [])]);
  const latest = useRef({ key, focused, options });
  latest.current = { key, focused, options };

  function isValid(): boolean {
    const now = latest.current;
    return now.key === key && now.focused && (now.options?.isCurrent?.() ?? true);
  }

  const { value, error, reload } = useReading([key], {
    paused: !focused,
    async read(signal) {
      try {
        const data = await readFinancial(scope, gate, path, signal, parse, isValid);
        return isValid() ? { data } : null;
      } catch (cause) {
        if (signal.aborted || !isValid()) return null;
        if (isAccessRefusal(cause)) latest.current.options?.onAuthorizationDenied?.();
        throw cause;
      }
    },
    failure: readFailure('资料读取失败，请刷新核对；当前金额与状态尚未确认'),
  });

  if (!isValid()) return { key, loaded: false, data: null, error: '', refresh: reload };
  return { key, loaded: value !== null || error !== '', data: value && value.data, error, refresh: reload };
}
