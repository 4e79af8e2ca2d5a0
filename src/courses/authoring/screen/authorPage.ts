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

/** What the panels around the form are drawn from. Typing changes none of it, so it redraws none of them. */
export function useAuthorPanels({ scope, state, author }: AuthorPage): AuthorPanels {
  const { draft: _, generation, ...panelState } = state;
  const drawn = useLatest(generation);
  const parts = [author, ...Object.values(scope), ...Object.values(panelState)];
  return useScoped(parts, () => ({ scope, state: panelState, author, drawn }));
}
