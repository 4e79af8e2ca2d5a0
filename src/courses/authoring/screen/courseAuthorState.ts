import { createViewState } from '../../../core/createViewState';
import type { CourseMediaContext } from '../../media/courseMediaContext';
import type { CourseContentDraft } from '../courseContentDraft';
import type { ManagedCourse } from '../managedCourse';

/** Who edits which course. */
export interface CourseAuthorScope {
  accountId: string;
  token: string;
  communityId: string;
  courseId: string;
}

export type MediaTarget = Pick<CourseMediaContext, 'kind' | 'lessonId'>;

export interface CourseAuthorState {
  /** Every load, save, edit, binding and leaving takes the next one. What was offered before is refused then. */
  generation: number;
  /** The course as it was last read. */
  baseline: ManagedCourse | null;
  draft: CourseContentDraft | null;
  dirty: boolean;
  /** The last save isn't confirmed, and its record stands. */
  pending: boolean;
  /** A load or a save is running. */
  inFlight: boolean;
  lastOperation: 'load' | 'save';
  message: string;
  preview: boolean;
  /** The saved lesson that is open inside the preview. */
  lessonId: string | null;
  failedCover: string | null;
  learnersOpen: boolean;
  mediaBusy: boolean;
  /** The cover or the lesson whose file is being replaced. */
  mediaTarget: MediaTarget | null;
  publisherBusy: boolean;
  publisherUnsettled: boolean;
  bindingOpen: boolean;
  /** A video may have been bound since the course was read. */
  bindingReloadRequired: boolean;
}

/** What a key pressed in the form leaves as it was, once the draft is dirty. */
export type PanelState = Omit<CourseAuthorState, 'draft' | 'generation'>;

export const createCourseAuthorState = () =>
  createViewState<CourseAuthorState>({
    generation: 0,
    baseline: null,
    draft: null,
    dirty: false,
    pending: false,
    inFlight: false,
    lastOperation: 'load',
    message: '',
    preview: false,
    lessonId: null,
    failedCover: null,
    learnersOpen: false,
    mediaBusy: false,
    mediaTarget: null,
    publisherBusy: false,
    publisherUnsettled: false,
    bindingOpen: false,
    bindingReloadRequired: false,
  });

export type CourseAuthorView = ReturnType<typeof createCourseAuthorState>;

/** While it's busy, the course can't even be read again. */
export const isBusy = (state: PanelState): boolean =>
  state.inFlight || state.mediaBusy || state.publisherBusy || state.publisherUnsettled || state.bindingOpen;

/** While it's locked, the course can't be edited or saved. */
export const isLocked = (state: PanelState): boolean =>
  isBusy(state) || state.bindingReloadRequired || state.mediaTarget !== null;

export const isMediaDisabled = (state: PanelState): boolean =>
  state.preview || state.dirty || state.pending || state.bindingReloadRequired || isBusy(state);
