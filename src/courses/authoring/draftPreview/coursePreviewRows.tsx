import { Fragment, type ReactNode } from 'react';
import { Image, StyleSheet, Text } from 'react-native';

import { STATUS_LABELS } from '../../../core/messages/statusLabels';
import { AndroidSectionHeading } from '../../../ui/pageChrome';
import { Button, Card, Notice } from '../../../ui/widgets';
import { useCourseCardStyles } from '../../manage/courseCardStyles';
import { AndroidCourseAuthorLessonPreview } from '../../preview/AndroidCourseAuthorLessonPreview';
import { matchesSavedAuthorLesson } from '../../preview/matchesSavedAuthorLesson';
import type { CourseContentDraft, LessonDraft } from '../courseContentDraft';
import type { ManagedCourse } from '../managedCourse';
import type { AuthorPage } from '../screen/authorPage';
import { courseDraftPreview, courseLessonPreviewDetails, type PreviewDetail } from './courseDraftPreview';

type Saved = AuthorPage & { baseline: ManagedCourse };

/** The draft roughly as learners would see it, as the rows of a list. */
export function coursePreviewRows(page: AuthorPage): ReactNode {
  const { baseline, draft } = page.state;
  if (!baseline || !draft) return null;
  return (
    <>
      <Overview {...page} baseline={baseline} draft={draft} />
      {draft.chapters.map(({ id, title, lessons }, chapter) => (
        <Fragment key={id ?? chapter}>
          <AndroidSectionHeading>{`${chapter + 1}. ${title}`}</AndroidSectionHeading>
          {lessons.map((lesson, at) => (
            <Lesson key={lesson.id ?? at} {...page} baseline={baseline} lesson={lesson} />
          ))}
        </Fragment>
      ))}
    </>
  );
}

function Overview({ state, author, baseline, draft }: Saved & { draft: CourseContentDraft }) {
  const styles = useCourseCardStyles();
  const { coverUri, coverNotice, details } = courseDraftPreview(baseline, draft);
  return (
    <Card style={styles.lines}>
      <Text style={styles.title}>{draft.title}</Text>
      <Text style={styles.line}>{draft.description}</Text>
      {coverUri === null ? (
        <Text style={styles.meta}>{coverNotice}</Text>
      ) : coverUri === state.failedCover ? (
        <Notice>封面加载失败，当前编辑内容仍保留。</Notice>
      ) : (
        <Image
          accessibilityLabel="课程预览封面"
          source={{ uri: coverUri }}
          resizeMode="contain"
          style={sizes.cover}
          onError={() => author.onCoverFailed(coverUri)}
        />
      )}
      <Details details={details} />
      <Notice>价格为当前草稿填写；预览不保存、不发布，也不生成学习权益。</Notice>
    </Card>
  );
}

function contentText({ type, articleBody, contentUrl }: LessonDraft): string {
  if (type === 'article') return articleBody || '尚未填写正文';
  return contentUrl ? '已关联私有课件' : '尚未上传课件';
}

function Lesson({ scope, state, author, baseline, lesson }: Saved & { lesson: LessonDraft }) {
  const styles = useCourseCardStyles();
  const isSaved = matchesSavedAuthorLesson(baseline, lesson);
  return (
    <Card style={styles.lines}>
      <Text style={styles.title}>{`${lesson.title} · ${STATUS_LABELS.lessonType[lesson.type]}`}</Text>
      <Details details={courseLessonPreviewDetails(lesson, baseline)} />
      <Text style={styles.line}>{contentText(lesson)}</Text>
      <Button
        title={`预览已保存的${lesson.title || '课时'}`}
        variant="light"
        disabled={!isSaved}
        onPress={() => author.openLesson(lesson.id ?? null)}
      />
      {!isSaved && (
        <Text style={styles.meta}>此课时含未保存内容；当前只展示本机稿，保存后才能预览已上传课件。</Text>
      )}
      {state.lessonId === lesson.id && (
        <AndroidCourseAuthorLessonPreview
          accountId={scope.accountId}
          token={scope.token}
          baseline={baseline}
          lessonId={lesson.id}
          onClose={() => author.openLesson(null)}
        />
      )}
    </Card>
  );
}

function Details({ details }: { details: PreviewDetail[] }) {
  const styles = useCourseCardStyles();
  return details.map(({ label, value }) => (
    <Text key={label} style={styles.meta}>{`${label}：${value}`}</Text>
  ));
}

const sizes = StyleSheet.create({ cover: { width: '100%', height: 180 } });
