import { useLayoutEffect } from 'react';

import { useLease } from '../../core/currentness/useLease';
import { type Scope, useScoped } from '../../core/currentness/useScoped';
import { useViewState, type ViewState } from '../../core/useController';
import { useFinancialFocus } from '../finance/useFinancialRead';

interface Page<State> extends ViewState<State> {
  enter: (isCurrent: () => boolean) => () => void;
}

/** Makes a page for the scope, and enters it anew at every return of the focus. */
export function useStepPage<State, Actions>(make: () => Page<State> & Actions, scope: Scope) {
  const page = useScoped(scope, make);
  const lease = useLease([page], { active: useFinancialFocus() });
  useLayoutEffect(() => (lease.active ? page.enter(lease.isCurrent) : undefined), [page, lease]);
  return { state: useViewState<State>(page), page, focused: lease.active };
}
