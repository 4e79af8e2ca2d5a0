import { memo, type ReactNode } from 'react';

import { Button } from '../../../ui/widgets';
import { lessonsOf } from '../managedCourse';
import { editableMediaDraft } from '../saving/createCourseMediaMutationClient';
import type { AuthorPage } from './authorPage';
import { isMediaDisabled, type MediaTarget } from './courseAuthorState';
import { CourseMediaCard } from './CourseMediaCard';

/** The cover and the saved lessons whose file can be replaced, until one of them is chosen. */
export function mediaTargetRows({ state, author }: AuthorPage): ReactNode {
  const { baseline, mediaTarget } = state;
  if (!baseline || mediaTarget || !editableMediaDraft(baseline)) return null;
  const isPublished = baseline.status === 'published';
  const choice = { disabled: isMediaDisabled(state), onSelect: author.selectMedia };
  return (
    <>
      <CourseMediaCard />
      {!isPublished && <TargetButton {...choice} title="更换课程封面" kind="cover" lessonId="" />}
      {lessonsOf(baseline).map(({ id, title, type, published }) =>
        type === 'article' || (isPublished && published) ? null : (
          <TargetButton key={id} {...choice} title={`更换课件：${title}`} kind={type} lessonId={id} />
        ),
      )}
    </>
  );
}

interface TargetProps extends MediaTarget {
  title: string;
  disabled: boolean;
  onSelect: (target: MediaTarget) => void;
}

const TargetButton = memo(function TargetButton({ title, disabled, onSelect, ...target }: TargetProps) {
  return <Button title={title} variant="light" disabled={disabled} onPress={() => onSelect(target)} />;
});
