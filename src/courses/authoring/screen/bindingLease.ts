import { ensure } from '../../../core/ensure';
import type { CourseMediaContext } from '../../media/courseMediaContext';
import type { ManagedCourse } from '../managedCourse';
import { savedVideoBindingAllowed } from '../savedVideoBindingAllowed';
import { type CourseAuthorScope, type CourseAuthorView, isLocked } from './courseAuthorState';

/** The author screen's permission to bind videos. The screen stands still for as long as it's open. */
export interface BindingLease {
  /** No two leases of a screen have the same. */
  identity: number;
  context: CourseMediaContext & { kind: 'video' };
  isCurrent: () => boolean;
  /** Call it before a request that may change a binding. It throws once the lease has ended. */
  markSubmitted: () => void;
  /** After a submission, the course is read again before anything can be edited. */
  finish: () => Promise<void>;
}

/** What the author screen gives to a panel that binds videos. */
export interface BindingEditorProps {
  baseline: ManagedCourse;
  disabled: boolean;
  /** Answers null when nothing may be bound to this lesson now. */
  begin: (lessonId: string) => BindingLease | null;
}

export interface BindingHost {
  scope: CourseAuthorScope;
  view: CourseAuthorView;
  isCurrent: () => boolean;
  load: () => Promise<void>;
}

/** `drawn` is the generation of the render that offered the binding. */
export function beginBinding(host: BindingHost, drawn: number, lessonId: string): BindingLease | null {
  const { scope, view, load } = host;
  const state = view.getSnapshot();
  if (!host.isCurrent() || drawn !== state.generation || state.preview) return null;
  if (!savedVideoBindingAllowed({ ...state, lessonId, busy: isLocked(state) })) return null;

  const identity = drawn + 1;
  const isCurrent = () => host.isCurrent() && view.getSnapshot().generation === identity;
  let submitted = false;
  view.change({ generation: identity, bindingOpen: true });
  return {
    identity,
    context: { ...scope, lessonId, kind: 'video' },
    isCurrent,
    markSubmitted() {
      ensure(isCurrent(), '绑定页面已失效');
      submitted = true;
    },
    async finish() {
      if (!isCurrent()) return;
      view.change({ generation: identity + 1, bindingOpen: false, bindingReloadRequired: submitted });
      if (submitted) await load();
    },
  };
}
