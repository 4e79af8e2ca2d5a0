import { useScoped } from '../../../core/currentness/useScoped';
import { useLatest } from '../../../navigation/useLatest';
import type { CourseAuthorScope, CourseAuthorState, PanelState } from './courseAuthorState';
import type { CourseAuthorActions } from './createCourseAuthor';

/** What each section of the author's screen is drawn from. */
export interface AuthorPage {
  scope: CourseAuthorScope;
  state: CourseAuthorState;
  author: CourseAuthorActions;
}

export interface AuthorPanels extends Omit<AuthorPage, 'state'> {
  state: PanelState;
  /** The generation that is on the screen. */
  drawn: { readonly current: number };
}

/** The same for the panels around the form. None of it changes with a key, so a key draws none of them. */
export function useAuthorPanels({ scope, state, author }: AuthorPage): AuthorPanels {
  const { draft: _, generation, ...panelState } = state;
  const drawn = useLatest(generation);
  const parts = [author, ...Object.values(scope), ...Object.values(panelState)];
  return useScoped(parts, () => ({ scope, state: panelState, author, drawn }));
}
