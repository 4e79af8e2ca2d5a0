import { useMemo, useState } from 'react';

import { type Lease, useLease } from '../../../core/currentness/useLease';
import { useLatest } from '../../../navigation/useLatest';
import { IOSCoursePagedList } from './IOSCoursePagedList';
import { LessonSearchSheet } from './LessonSearchSheet';
import { TargetCard } from './TargetCard';
import { batchCandidates, type BatchTargets, type CourseOutline, isTakenByAnother } from './targetLessons';

interface ListedFile {
  fingerprint: string;
  fileName: string;
}

interface BatchTargetsProps {
  course: CourseOutline;
  files: readonly ListedFile[];
  targets: BatchTargets;
  enabled: boolean;
  isCurrent: () => boolean;
  onSelect: (fingerprint: string, lessonId: string) => void;
}

/** Gives each prepared file its lesson, one file at a time. The owner keeps what was chosen. */
export function IOSCourseBatchTargets({
  course,
  files,
  targets,
  enabled,
  isCurrent,
  onSelect,
}: BatchTargetsProps) {
  const candidates = useMemo(() => batchCandidates(course), [course]);
  const latestTargets = useLatest(targets);
  // A picker belongs to the course and the files that it was opened with.
  const drawn = useLease([course, files], { active: enabled, followsForeground: false });
  const [picker, setPicker] = useState<{ file: ListedFile; under: Lease } | null>(null);
  const chosen = picker?.under === drawn ? picker.file : null;
  const canAct = () => drawn.isCurrent() && isCurrent();

  return (
    <>
      <IOSCoursePagedList
        label="待分配文件"
        items={files}
        enabled={enabled}
        itemKey={({ fingerprint }) => fingerprint}
        renderItem={(file, index) => {
          const target =
            candidates.find(({ id }) => id === targets[file.fingerprint])?.label ?? '尚未选择目标课时';
          return (
            <TargetCard
              label={`选择目标课时 ${index + 1}`}
              hint={`${file.fileName}，${target}`}
              title={`登记文件 ${index + 1}：${file.fileName}`}
              detail={target}
              action="选择目标课时 →"
              disabled={!enabled}
              onPress={() => canAct() && setPicker({ file, under: drawn })}
            />
          );
        }}
      />
      {chosen && (
        <LessonSearchSheet
          key={chosen.fingerprint}
          texts={{
            heading: `为 ${chosen.fileName} 选择课时`,
            cancel: '取消选择',
            search: '搜索目标课时',
            list: '目标课时',
            noMatch: '没有匹配的未发布空视频课时。',
          }}
          lessons={candidates}
          enabled={enabled}
          isCurrent={canAct}
          renderLesson={({ id, title, label }, choose) => {
            const selected = targets[chosen.fingerprint] === id;
            const disabled = isTakenByAnother(files, targets, chosen.fingerprint, id);
            const state = selected ? '已选' : disabled ? '已用于其他文件' : '';
            return (
              <TargetCard
                label={state ? `${state} · ${title}` : title}
                hint={label}
                title={label}
                action={state || '选择此课时 →'}
                {...{ selected, disabled }}
                onPress={choose}
              />
            );
          }}
          onChoose={(lessonId) => {
            if (isTakenByAnother(files, latestTargets.current, chosen.fingerprint, lessonId)) return;
            onSelect(chosen.fingerprint, lessonId);
            setPicker(null);
          }}
          onClose={() => setPicker(null)}
        />
      )}
    </>
  );
}
