/*
 * Shows the title and size of the course and a preview button for each saved lesson that isn't an
 * article. The title and the files come from the saved course, while the counts come from the
 * working copy and so include unsaved chapters and lessons. A press hands the editor a description
 * of the file that is expected.
 */
import { Text } from 'react-native';

import { lessonsOf, type ManagedLesson } from '../../../../courses/authoring/managedCourse';
import { Button, Card, Notice } from '../../../../ui/widgets';
import { useTextStyles } from '../../../useTextStyles';
import type { EditorScreen } from './useCourseEditor';
import type { WorkingCopy } from './workingCopy';

/** The course's name and size, and the way to each of its saved files. */
export function CourseSummary({ screen, copy }: { screen: EditorScreen; copy: WorkingCopy }) {
  const { editor, stay, isSettled, contextVersion } = screen;
  const { headline, body, footnote } = useTextStyles();
  const media = lessonsOf(copy.course).filter(({ type }) => type !== 'article');

  function preview({ id: lessonId, type, contentUrl }: ManagedLesson): void {
    // Asked again at the press, since the screen may have moved on to another context after this
    // button was drawn.
    if (!stay.isCurrent() || !contentUrl) return;
    const { accountId, communityId, courseId } = stay.context;
    const { editVersion } = copy.base;
    // For other types this is false, and spreading false adds nothing. Only a file gets the
    // account and course ids in its expected data.
    const owner = type === 'file' && { accountId, courseId };
    editor.showPreview({
      lessonId,
      expected: { communityId, contextVersion, editVersion, contentUrl, type, ...owner },
    });
  }

  return (
    <>
      <Card style={stack}>
        <Text role="heading" style={headline}>
          {copy.course.title}
        </Text>
        <Text style={footnote}>
          草稿可编辑资料、章节和媒体课件；已发布课时与定价权益锁定。先保存新课时，再上传文件；上传不会自动发布或收款。
        </Text>
        <Text style={body}>{`共 ${copy.chapters.length} 章 · ${lessonsOf(copy).length} 个课时`}</Text>
      </Card>
      {media.length > 0 && (
        <Card style={stack}>
          <Text role="heading" style={headline}>
            已保存的课件
          </Text>
          <Notice>先保存课程修改及上传后的课件，再预览课件。尚未保存的编辑不会被提交。</Notice>
          {media.map((lesson) => (
            <Button
              key={lesson.id}
              title={`${lesson.type === 'file' ? '预览文件' : '预览播放'} · ${lesson.title}`}
              variant="light"
              disabled={!isSettled || !lesson.contentUrl}
              onPress={() => preview(lesson)}
            />
          ))}
        </Card>
      )}
    </>
  );
}

/**
 * Read only when the component renders, after the module has loaded, so it can stand below its
 * use.
 */
const stack = { gap: 4 };
