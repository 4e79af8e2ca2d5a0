/*
 * Draws the course form as read-only text: the cover and facts first, then the chapters with their
 * lessons. Blank fields become a sentence of their own, so a half-typed course can be shown at any
 * moment. Counts, amounts and dates get their wording from shared preview helpers, and the only
 * state is which article is unfolded.
 */
import { useState } from 'react';
import { Text, View } from 'react-native';

import { lessonsOf } from '../../../courses/authoring/managedCourse';
import { MAX_PLANNED_LESSONS, MAX_VALIDITY_DAYS } from '../../../courses/authoring/typedCount';
import { Button, Card, Notice } from '../../../ui/widgets';
import { previewAmount, previewCount, previewDate } from '../../activities/editor/previewTexts';
import { useTextStyles } from '../../useTextStyles';
import { IOSCourseCoverPreview } from './IOSCourseCoverPreview';
import { type CourseDraftLesson, type EditedCourse, LESSON_WORDS } from './model/courseDraft';
import type { CourseForm } from './model/courseForm';
import { authorVideoDurationLabel } from './model/videoDurationGate';

interface PreviewProps extends CourseForm {
  localCoverUri?: string;
  /**
   * Becomes part of the identity under which the cover keeps its loading state.
   */
  scopeKey?: string;
  sourceCourse?: EditedCourse;
}

/**
 * Whether a download is allowed is said of files only. A file lesson with an empty duration, no
 * trial and no download reads '文件 · 时长：请检查数量 · 不开放试看 · 不允许下载'.
 */
function lessonLine(lesson: CourseDraftLesson, sourceCourse?: EditedCourse): string {
  const { type, durationSeconds, preview, downloadAllowed } = lesson;
  return [
    LESSON_WORDS[type],
    type === 'video'
      ? authorVideoDurationLabel(lesson, sourceCourse)
      : previewCount(String(durationSeconds), '时长', '秒', 86_400, 0),
    preview ? '可试看' : '不开放试看',
    ...(type === 'file' ? [downloadAllowed ? '允许下载' : '不允许下载'] : []),
  ].join(' · ');
}

/** A course as text, as far as it's typed. It plays nothing and shows no address of a file. */
export function IOSCourseAuthorPreview(props: PreviewProps) {
  const { metadata, chapters, localCoverUri, scopeKey = 'course-author-preview', sourceCourse } = props;
  const { headline, body, callout, footnote } = useTextStyles();
  // Holds the key of one article at most, so unfolding another folds the first. A key rather than
  // a position keeps the same article open if lessons move.
  const [openKey, setOpenKey] = useState<string | null>(null);
  const planned = previewCount(metadata.plannedLessonCount, '计划', '课时', MAX_PLANNED_LESSONS);
  // Each line is also its React key below, so no two may read the same; their differing labels
  // keep them apart.
  const facts = [
    `分类：${metadata.category || '未选择'}`,
    previewAmount(metadata.price, '课程标价'),
    previewCount(metadata.validityDays, '有效期', '天', MAX_VALIDITY_DAYS, 1, '不限'),
    `${planned} · 已编排 ${lessonsOf(props).length} 课时`,
    previewDate(metadata.deliveryDueAt, '计划交付', '未设置'),
    metadata.coverUrl ? '已关联课程封面' : '尚未关联封面，可保存草稿后上传',
  ];

  // Only an article can be unfolded. For any other lesson, contentUrl does no more than choose
  // between two sentences.
  const content = ({ key, type, title, articleBody, contentUrl }: CourseDraftLesson) =>
    type === 'article' ? (
      <>
        <Button
          title={key === openKey ? '收起图文预览' : `预览图文：${title || '未命名课时'}`}
          variant="light"
          onPress={() => setOpenKey(key === openKey ? null : key)}
        />
        {key === openKey && <Text style={body}>{articleBody || '尚未填写图文正文'}</Text>}
      </>
    ) : (
      <Text style={footnote}>{contentUrl ? '已关联私有课件' : '待上传课件，尚不可发布'}</Text>
    );

  // Numbers follow the order in the form and count from 1, so the second lesson of the first
  // chapter is 1.2 and moving it changes its number.
  return (
    <>
      <Notice>
        本地只读预览，未保存或发布，不会创建订单。音视频需完成上传后通过原播放器验证，这里不播放或公开媒体地址。
      </Notice>
      <Card style={stack}>
        <IOSCourseCoverPreview url={metadata.coverUrl} localUri={localCoverUri} scopeKey={scopeKey} />
        <Text role="heading" style={headline}>
          {metadata.title || '未填写课程名称'}
        </Text>
        <Text style={body}>{metadata.description || '未填写课程介绍'}</Text>
        {facts.map((line) => (
          <Text key={line} style={footnote}>
            {line}
          </Text>
        ))}
      </Card>
      {chapters.map(({ key, title, lessons }, position) => (
        <Card key={key} style={stack}>
          <Text role="heading" style={headline}>{`${position + 1}. ${title || '未填写章节名'}`}</Text>
          {lessons.map((lesson, place) => (
            <View key={lesson.key}>
              <Text
                style={callout}
              >{`${position + 1}.${place + 1} ${lesson.title || '未填写课时标题'}`}</Text>
              <Text style={footnote}>{lessonLine(lesson, sourceCourse)}</Text>
              {content(lesson)}
            </View>
          ))}
        </Card>
      ))}
    </>
  );
}

/**
 * Read only when the component renders, by which time the module has run to its end.
 */
const stack = { gap: 6 };
