import { Text, View } from 'react-native';

import { shortDate } from '../../core/dateTime';
import { labelFor } from '../../core/labels';
import { type AndroidMyCourse, androidMyCourseAction } from '../../courses/mine/myCourse';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Pressable } from '../../ui/Pressable';
import { selectedState } from '../../ui/selectedState';
import { Tag } from '../../ui/Tag';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Card } from '../../ui/widgets';

export interface MyCourseCardProps {
  course: AndroidMyCourse;
  /** The entitlement has just been read, and may be acted on. */
  interactive: boolean;
  selected: boolean;
  onPress: () => void;
}

const SOURCES = {
  standalone_purchase: '单独购买',
  community_benefit: '社群附赠',
  redemption: '兑换码',
  trial: '试看权益',
  admin_grant: '管理员授权',
};

function lastLearned({ lastLearnedAt, learningCount, entitlement }: AndroidMyCourse): string {
  if (lastLearnedAt) return `最近学习 ${shortDate(lastLearnedAt)}`;
  return learningCount > 0 || entitlement.progressPercent > 0 ? '最近学习时间暂无记录' : '尚未开始学习';
}

export function MyCourseCard({ course, interactive, selected, onPress }: MyCourseCardProps) {
  const { source, accessReason, progressPercent: percent } = course.entitlement;
  const styles = useRecordStyles();
  const own = useStyles();
  const step = interactive ? androidMyCourseAction(course).title : '等待重新核对权益';
  const progress = `学习进度 ${percent}%`;
  return (
    <Pressable
      role="button"
      aria-label={`${step}：${course.title}`}
      accessibilityValue={{ min: 0, max: 100, now: Math.round(percent), text: progress }}
      {...selectedState(selected)}
      disabled={!interactive}
      onPress={onPress}
      style={({ pressed }) => pressed && own.pressed}
    >
      <Card style={[styles.lines, selected && own.selected]}>
        <View style={styles.spread}>
          <Text style={[styles.meta, styles.wide]}>{labelFor(SOURCES, source, '')}</Text>
          {course.hasUpdates && <Tag>有更新</Tag>}
        </View>
        <Text numberOfLines={2} style={styles.title}>
          {course.title}
        </Text>
        {accessReason !== '' && <Text style={styles.meta}>{accessReason}</Text>}
        <View
          role="progressbar"
          aria-label="课程学习进度"
          aria-valuenow={Math.round(percent)}
          style={own.bar}
        >
          <View style={[own.done, { width: `${percent}%` }]} />
        </View>
        <Text style={styles.meta}>{`${progress} · 学习 ${course.learningCount} 次`}</Text>
        <Text style={styles.meta}>{lastLearned(course)}</Text>
        <View style={styles.spread}>
          <Text style={[styles.accent, styles.wide]}>{step}</Text>
          <Text style={styles.accent}>›</Text>
        </View>
      </Card>
    </Pressable>
  );
}

const useStyles = paletteStyles((palette) => ({
  pressed: { opacity: 0.7 },
  selected: { borderColor: palette.accent },
  bar: { height: 6, overflow: 'hidden', borderRadius: 3, backgroundColor: palette.accentSurface },
  done: { height: 6, backgroundColor: palette.accent },
}));
