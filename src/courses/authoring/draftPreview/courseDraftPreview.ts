import { androidStatusLabel } from '../../../core/messages/mobileErrorMessage';
import { verifyCourseUploadUrl } from '../../../core/uploadUrl';
import type { CourseContentDraft, LessonDraft } from '../courseContentDraft';
import { courseDeadlineDisplay, courseDeadlineInput } from '../courseDeadline';
import { courseDraftPriceMinor, coursePriceDisplay } from '../coursePrice';
import { lessonsOf, type ManagedCourse } from '../managedCourse';
import { isTypedCount, MAX_PLANNED_LESSONS, MAX_VALIDITY_DAYS } from '../typedCount';
import { savedAndroidVideoDuration } from '../videoDurationContract';

export interface PreviewDetail {
  label: string;
  value: string;
}

/** The preview shows no errors: what a save would refuse is null here, and is marked as yet to be checked. */
function unlessRefused(text: () => string): string | null {
  try {
    return text();
  } catch {
    return null;
  }
}

function priceText(baseline: ManagedCourse, draft: CourseContentDraft): string | null {
  if (draft.price === undefined || !unlessRefused(() => coursePriceDisplay(baseline.priceMinor))) return null;
  return unlessRefused(() => `¥${coursePriceDisplay(courseDraftPriceMinor(baseline, draft))}`);
}

function validityText(days: string): string {
  if (!days.trim()) return '未设置，以实际学习权益为准';
  return isTypedCount(days, 1, MAX_VALIDITY_DAYS) ? `${Number(days)} 天` : '有效天数待核对';
}

function deadlineText(typed: string): string {
  if (!typed) return '未设置';
  return (
    unlessRefused(() => `${courseDeadlineDisplay(courseDeadlineInput(typed))}（设备本地时间）`) ??
    '时间待核对'
  );
}

function coverNotice(coverUrl: string): string {
  if (!coverUrl.trim()) return '封面：未设置';
  return coverUrl.startsWith('oss://') ? '封面：已关联私有封面，预览地址待提供' : '封面：地址待核对';
}

export function courseDraftPreview(baseline: ManagedCourse, draft: CourseContentDraft) {
  const { coverUrl, plannedLessonCount: planned } = draft;
  const plan = isTypedCount(planned, 1, MAX_PLANNED_LESSONS) ? `计划 ${Number(planned)} 节` : '计划数待核对';
  const status = androidStatusLabel('course', baseline.status);
  const details: PreviewDetail[] = [
    { label: '课程价格', value: priceText(baseline, draft) ?? '价格待核对' },
    { label: '分类', value: draft.category.trim() || '待填写' },
    { label: '学习有效期', value: validityText(draft.validityDays) },
    { label: '交付截止', value: deadlineText(draft.deliveryDueAt.trim()) },
    { label: '课程状态', value: `${status} · ${androidStatusLabel('sale', baseline.saleStatus)}` },
    { label: '课时数量', value: `已编辑 ${lessonsOf(draft).length} 节 · ${plan}` },
  ];
  const coverUri = unlessRefused(() => verifyCourseUploadUrl(coverUrl.trim()).href);
  return { coverUri, coverNotice: coverNotice(coverUrl), details };
}

const durationText = (typed: string) =>
  isTypedCount(typed, 0, 86_400) ? `${Math.floor(Number(typed) / 60)}分${Number(typed) % 60}秒` : '待核对';

export function courseLessonPreviewDetails(
  lesson: LessonDraft,
  baseline: ManagedCourse | null,
  enabled?: boolean,
): PreviewDetail[] {
  const duration =
    lesson.type === 'video'
      ? savedAndroidVideoDuration(lesson, baseline, enabled)
      : durationText(lesson.durationSeconds);
  return [
    { label: '时长', value: duration },
    { label: '试看', value: lesson.preview ? '允许' : '不允许' },
    { label: '下载', value: lesson.downloadAllowed ? '允许，以实际访问授权为准' : '不允许' },
  ];
}
