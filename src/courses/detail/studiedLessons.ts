import { isRecord, isSafeInteger } from '../../core/json';

/** The lessons that a learner has certainly begun, going by the progress records; others may be missing. */
export function studiedLessons(progress: readonly unknown[]): string[] {
  return progress.filter(isRecord).flatMap(({ lessonId, completed, positionSeconds }) => {
    const isBegun = completed === true || isSafeInteger(positionSeconds, 1);
    return isBegun && typeof lessonId === 'string' ? [lessonId] : [];
  });
}
