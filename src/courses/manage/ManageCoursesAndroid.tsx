import { Text } from 'react-native';

import { mobileBusinessStatus, mobileUserCopy } from '../../core/messages/mobileErrorMessage';
import { yuanText } from '../../core/money';
import { AndroidMerchantDeliveryIntentSelector } from '../../management/delivery/AndroidMerchantDeliveryIntentSelector';
import type { Navigate } from '../../navigation/routes';
import { courseDelivery, roughFen } from '../../publishing/creation/deliveryFacts';
import { Button, Card, Empty, Field, Header, Notice, Outcome, Screen, SectionTitle } from '../../ui/widgets';
import { useCourseCardStyles } from './courseCardStyles';
import {
  type CourseOperations,
  type CourseOperator,
  DELIVERY_SUBMITTED,
  useCourseOperations,
} from './useCourseOperations';

export interface ManageCoursesProps extends CourseOperator {
  navigate: Navigate;
  onOpenCourse?: (courseId: string) => void;
}

/** Publishes a course of one article in one step, and lets the owners of courses submit their delivery. */
export function ManageCoursesAndroid(props: ManageCoursesProps) {
  const { communityId, navigate, onOpenCourse } = props;
  const operations = useCourseOperations(props);
  const { busy, message, failed, isPaidAllowed } = operations;
  const { value: courses, error } = operations.courses;
  const styles = useCourseCardStyles();
  const head = (
    <>
      <Header
        eyebrow="COURSE OPERATIONS"
        title="课程经营管理"
        action={<Button title="返回" variant="light" onPress={() => navigate('management', communityId)} />}
      />
      {message !== '' && (
        <Outcome inPlace={message === DELIVERY_SUBMITTED} danger={failed}>
          {mobileUserCopy(message)}
        </Outcome>
      )}
    </>
  );
  return (
    <Screen virtualized keptAbove={head}>
      {error !== '' && <Notice danger>{mobileUserCopy(error)}</Notice>}
      <Notice>社群内课程即时发布；投稿公共广场时才进入平台审核。</Notice>
      <SectionTitle>创建图文课程</SectionTitle>
      <ArticleCourseCard {...operations} />
      <SectionTitle>{`课程交付 · 共 ${courses?.length ?? 0} 门`}</SectionTitle>
      {courses?.length === 0 && <Empty>暂无已发布课程</Empty>}
      {courses?.map(({ id, title, status, settlementReadiness, lessonCount, learnerCount, priceMinor }) => (
        <Card key={id} style={styles.buttons}>
          <Text style={styles.meta}>
            {`${mobileBusinessStatus('course', status)} · ${mobileBusinessStatus('settlement', settlementReadiness)}`}
          </Text>
          <Text style={styles.title}>{title}</Text>
          {onOpenCourse && <Button title="章节与学员管理" variant="light" onPress={() => onOpenCourse(id)} />}
          <Text style={styles.meta}>
            {lessonCount} 节 · {learnerCount} 位学员 · {yuanText(priceMinor)}
          </Text>
          <Button
            title={status === 'delivery_submitted' ? '等待完整性核验' : '课主确认并提交交付'}
            disabled={busy || !isPaidAllowed || status !== 'published'}
            onPress={() => operations.submitDelivery(id)}
          />
        </Card>
      ))}
    </Screen>
  );
}

function ArticleCourseCard({ form, edit, busy, isPaidAllowed, publish }: CourseOperations) {
  const field = (name: Exclude<keyof typeof form, 'intent'>, placeholder: string) => ({
    placeholder,
    value: form[name],
    editable: !busy,
    onChangeText: (text: string) => edit({ [name]: text }),
  });
  const isComplete = form.title.length >= 2 && form.description && form.lessonTitle && form.articleBody;
  return (
    <Card>
      <Field {...field('title', '课程名称')} />
      <Field {...field('description', '课程介绍')} multiline />
      {isPaidAllowed ? (
        <>
          <Field {...field('price', '价格（元）')} keyboardType="decimal-pad" />
          <AndroidMerchantDeliveryIntentSelector
            {...courseDelivery(roughFen(form.price))}
            value={form.intent}
            onChange={(intent) => edit({ intent })}
          />
        </>
      ) : (
        <Notice>当前仅支持发布免费课程；收费及交付结算暂未开放。</Notice>
      )}
      <Field {...field('lessonTitle', '第一节标题')} />
      <Field {...field('articleBody', '第一节图文正文')} multiline />
      <Button title="发布到当前社群" disabled={busy || !isComplete} onPress={publish} />
    </Card>
  );
}
