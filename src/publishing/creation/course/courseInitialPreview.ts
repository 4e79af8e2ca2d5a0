import { courseDeadlineDisplay, courseDeadlineInput } from '../../../courses/authoring/courseDeadline';
import { courseMediaReference } from '../../../courses/authoring/courseMediaReference';
import { MAX_PLANNED_LESSONS, MAX_VALIDITY_DAYS, typedCount } from '../../../courses/authoring/typedCount';
import type { CourseInitialOptions } from './courseInitialOptions';

// A preview shows a form that is half filled in, so nothing here fails.

function validityLine(typed: string): string {
  if (!typed.trim()) return '未设置，以实际学习权益为准';
  const days = typedCount(typed, MAX_VALIDITY_DAYS);
  return days === null ? '有效天数待核对' : `${days} 天（以实际学习权益为准）`;
}

function deadlineLine(typed: string): string {
  try {
    return courseDeadlineDisplay(courseDeadlineInput(typed.trim())) || '未设置';
  } catch {
    return '时间待核对';
  }
}

export function courseInitialPreview(options: CourseInitialOptions): { label: string; value: string }[] {
  const lessons = options.plannedLessonCount.trim();
  const hasCover = options.coverUrl.trim() !== '';
  return [
    { label: '分类', value: options.category.trim() || '待填写' },
    { label: '封面', value: hasCover ? '已选择封面，保存前核对安全检查' : '尚未设置，可在课程编辑中上传' },
    { label: '学习有效期', value: validityLine(options.validityDays) },
    { label: '交付截止', value: deadlineLine(options.deliveryDueAt) },
    { label: '计划课时', value: typedCount(lessons, MAX_PLANNED_LESSONS) ? lessons : '计划课时待核对' },
  ];
}

export function courseInitialPreviewImages({ coverUrl }: CourseInitialOptions, communityId: string) {
  try {
    const uri = courseMediaReference(coverUrl.trim(), communityId);
    return uri.startsWith('https://') ? [{ uri, fileName: '课程封面' }] : [];
  } catch {
    return [];
  }
}
