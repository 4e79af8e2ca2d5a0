/*
 * Draws one learner of the roster as a short summary, with further lines when expanded. The parent
 * owns the expanded state and passes it in, which lets it keep one entry open at a time. Small
 * helpers turn the learner into text, giving absent values a wording of their own.
 */
import { Text, View } from 'react-native';

import { shortDateTime } from '../../../core/dateTime';
import { AndroidFlatSection } from '../../../ui/pageChrome';
import { Button } from '../../../ui/widgets';
import { useCourseCardStyles } from '../courseCardStyles';
import { type CourseLearner, ENTITLEMENT_SOURCE_LABELS } from './courseLearnerPage';

/**
 * Null passes through unformatted, so the callers can put their own words in its place with ??.
 */
const localTime = (time: string | null) => time && shortDateTime(time);

/**
 * A block outranks the entitlement: a blocked learner with accessActive true is still shown as
 * paused.
 */
function accessOf({ blocked, accessActive }: CourseLearner): string {
  if (blocked) return '学习已暂停';
  return accessActive ? '学习权益有效' : '当前权益不可用';
}

/**
 * A learner without sources gives an empty string and not null, hence || for that line where the
 * times use ??. The same holds for an empty blockReason, and that line appears just for blocked
 * learners.
 */
function detailsOf(learner: CourseLearner): string[] {
  const { entitlementSources, accumulatedSeconds, suspiciousEventCount, review } = learner;
  const sources = entitlementSources.map((source) => ENTITLEMENT_SOURCE_LABELS[source]).join('、');
  return [
    `权益来源：${sources || '未标注'}`,
    `累计学习：${accumulatedSeconds} 秒 · 异常事件：${suspiciousEventCount} 次`,
    `最近学习：${localTime(learner.lastLearnedAt) ?? '未记录'}`,
    `权益到期：${localTime(learner.entitlementExpiresAt) ?? '未设置到期时间'}`,
    ...(learner.blocked ? [`限制原因：${learner.blockReason || '未提供'}`] : []),
    review ? `已发布评价：${review.rating} 星 · ${review.body}` : '暂无已发布评价',
  ];
}

interface LearnerEntryProps {
  learner: CourseLearner;
  isExpanded: boolean;
  onToggle: () => void;
}

export function LearnerEntry({ learner, isExpanded, onToggle }: LearnerEntryProps) {
  const { nickname, publicId, progressPercent, completedLessons, lessonCount } = learner;
  const styles = useCourseCardStyles();
  return (
    <AndroidFlatSection>
      <View style={styles.lines}>
        <Text style={styles.title}>{`${nickname} · ${publicId}`}</Text>
        <Text
          style={styles.line}
        >{`学习进度 ${progressPercent}% · 已完成 ${completedLessons}/${lessonCount} 节`}</Text>
        <Text style={styles.meta}>{accessOf(learner)}</Text>
        <Button
          title={`${isExpanded ? '收起' : '查看'}${nickname}学习详情`}
          variant="light"
          onPress={onToggle}
        />
        {isExpanded &&
          detailsOf(learner).map((line, index) => (
            <Text key={index} style={styles.line}>
              {line}
            </Text>
          ))}
      </View>
    </AndroidFlatSection>
  );
}
