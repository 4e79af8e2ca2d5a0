import { useLayoutEffect, useRef } from 'react';

import { useViewState } from '../useController';
import {
  createOperations,
  type OperationActions,
  type OperationState,
  type SentenceFor,
} from './createOperations';
import { type Lease, type LeaseOptions, useLease } from './useLease';
import { type Scope, useScoped } from './useScoped';

export interface OperationOptions extends Omit<LeaseOptions, 'onLeave'> {
  /** The sentence for a failed operation. */
  sentenceFor: SentenceFor;
  /**
   * The app has left the foreground, and the operation was stopped in this state. Forget here what must not stay.
   * The message goes too, unless a sentence is answered: the old one, or one about the interruption.
   */
  onLeave?: (interrupted: OperationState) => string | void;
}

export type ScreenOperation = Lease & OperationState & OperationActions;

/**
 * A screen's lease with its one running operation, which is aborted when the lease ends. The functions belong to
 * the lease: they change with it, and those of an ended lease do nothing. The message belongs to the scope.
 */
export function useOperation(scope: Scope, options: OperationOptions): ScreenOperation {
  const latest = useRef(options);
  latest.current = options;
  const operations = useScoped(scope, () => createOperations((error) => latest.current.sentenceFor(error)));
  const lease = useLease(scope, { ...options, onLeave: () => operations.interrupt(options.onLeave) });
  const actions = useScoped([lease], () => operations.under(lease.isCurrent));
  useLayoutEffect(() => operations.stop, [operations, lease]);
  return { ...lease, ...useViewState(operations), ...actions };
}
