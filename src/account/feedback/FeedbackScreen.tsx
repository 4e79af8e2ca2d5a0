/*
 * Shows the feedback form above the member's earlier feedback, both supplied by one hook for the
 * given token. Form state flows down into the form and its message into the head, while the paged
 * list feeds the cards and the paging of the screen. A failed list read is told apart from an
 * empty list and comes with a button to load again.
 */
import { useContext } from 'react';
import { Text, View } from 'react-native';

import { AndroidNavigationContext } from '../../navigation/navigationContext';
import type { Navigate } from '../../navigation/routes';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { pagedScreenProps } from '../../ui/pagedScreenProps';
import { Tag } from '../../ui/Tag';
import { socialTokens } from '../../ui/tokens';
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Button, Card, Empty, Header, Notice, Outcome, Screen, SectionTitle } from '../../ui/widgets';
import { FeedbackForm } from './FeedbackForm';
import type { FeedbackRecord } from './feedbackReplies';
import { useFeedback } from './useFeedback';

/** Sends feedback to the platform's staff, and shows what became of the earlier ones. */
export function FeedbackScreen({ token, navigate }: { token: string; navigate: Navigate }) {
  // There may be no navigation context, which is why it is read with optional chaining below.
  const navigation = useContext(AndroidNavigationContext);
  const { state, form, list } = useFeedback(token);
  const records = list.visibleItems;
  // Returns to the previous route together with its entity, or to the account screen when none is
  // known.
  const goBack = () => {
    const previous = navigation?.previousRoute();
    navigate(previous?.screen ?? 'account', previous?.entityId);
  };
  // Handed to the screen as the part kept above the list, so the outcome of a submission is placed
  // there and not among the records.
  const head = (
    <>
      <Header
        eyebrow="USER VOICE"
        title="意见反馈与投诉"
        action={<Button title="返回" variant="light" onPress={goBack} />}
      />
      <Notice>建议、故障、投诉和支付问题进入独立平台后台，保留受理状态与正式回复。</Notice>
      {state.message !== '' && <Outcome>{state.message}</Outcome>}
    </>
  );
  // The empty sentence needs all three conditions: without them, a list still loading or one that
  // failed to load would claim that there is no feedback. Records from before a failed refresh
  // stay, together with the error.
  return (
    <Screen virtualized keptAbove={head} {...pagedScreenProps(list)}>
      {list.refreshError !== '' && <Notice danger>{list.refreshError}</Notice>}
      <SectionTitle>提交新反馈</SectionTitle>
      <FeedbackForm state={state} form={form} />
      <SectionTitle>我的反馈记录</SectionTitle>
      <Notice>{`共 ${list.total} 条 · 当前显示 ${records.length} 条 · 每批 10 条`}</Notice>
      {list.refreshError !== '' && <Button title="重新加载反馈记录" variant="light" onPress={list.refresh} />}
      {records.length === 0 && !list.loading && list.refreshError === '' && <Empty>暂无反馈记录</Empty>}
      {records.map((record) => (
        <FeedbackCard key={record.id} record={record} />
      ))}
    </Screen>
  );
}

/**
 * Shows one record with labels that were already worked out when the page was read. An empty
 * adminReply counts as no reply and gives the waiting sentence.
 */
function FeedbackCard({ record }: { record: FeedbackRecord }) {
  // Local styles are spread last, so they win over a shared style of the same name.
  const styles = { ...useRecordStyles(), ...useStyles() };
  return (
    <Card style={styles.lines}>
      <View style={styles.spread}>
        <Tag>{record.statusLabel}</Tag>
        <Text style={styles.meta}>{record.categoryLabel}</Text>
      </View>
      <Text style={styles.name}>{record.title}</Text>
      <Text style={styles.body}>{record.body}</Text>
      {record.imageCount > 0 && <Text style={styles.meta}>{`已提交 ${record.imageCount} 张证据图片`}</Text>}
      {record.adminReply ? (
        <View style={styles.reply}>
          <Text style={styles.accent}>平台回复</Text>
          <Text style={styles.body}>{record.adminReply}</Text>
        </View>
      ) : (
        <Text style={styles.meta}>平台尚未回复，请留意消息中心。</Text>
      )}
    </Card>
  );
}

const useStyles = paletteStyles((palette) => ({
  reply: { gap: 4, padding: 12, borderRadius: socialTokens.radius.control, backgroundColor: palette.raised },
}));
