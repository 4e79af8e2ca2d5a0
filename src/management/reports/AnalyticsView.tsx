/*
 * Shows a community's business figures for a chosen period, with the daily trend folded away until
 * asked for. Changing the number of days makes `useReading` fetch again through the client, and
 * the result is drawn by plain functions that return cards. Loading, error and value are each
 * drawn on their own condition, so a notice doesn't by itself take the figures away.
 */
import { Fragment, type ReactElement, useState } from 'react';

import { useReading } from '../../core/useReading';
import { AndroidPageSummary } from '../../ui/pageChrome';
import { Button, ChoiceRow, Notice, RecordCard, Screen, SectionTitle, SpacedButton } from '../../ui/widgets';
import { analyticsAmount, analyticsSections } from './analyticsSections';
import { ANALYTICS_PERIODS, type CommunityAnalytics } from './communityAnalytics';
import type { CommunityReportsClient } from './createCommunityReportsClient';
import { communityReportDate } from './reportFormats';

export function AnalyticsView({ client, header }: { client: CommunityReportsClient; header: ReactElement }) {
  // The first reading uses this number before the user chooses; it should stay one of
  // `ANALYTICS_PERIODS`, or no chip would match it.
  const [days, setDays] = useState(30);
  const [trendOpen, setTrendOpen] = useState(false);
  // The key holds client and days, so a client made for another account or community reads again
  // just as a new period does. Without `days` here the figures would stay with the old period.
  const { value, loading, error, reload } = useReading([client, days], {
    read: (signal) => client.analytics(days, signal),
    failure: '经营数据读取失败',
  });

  return (
    <Screen androidCompact virtualized refreshing={loading} onRefresh={reload}>
      {header}
      <ChoiceRow
        choices={ANALYTICS_PERIODS.map((period) => ({ value: period, label: `近 ${period} 天` }))}
        selected={days}
        onSelect={setDays}
        layout="scrollingChips"
        tone="dark"
        role="button"
      />
      <Notice>交易、钻石和推广分别统计。净交易额不是可提现余额，本页不办理支付或提现。</Notice>
      {loading && <Notice>正在加载经营数据…</Notice>}
      {error !== '' && (
        <>
          <Notice danger>{error}</Notice>
          <Button title="重新加载经营数据" onPress={reload} />
        </>
      )}
      {value && (
        <>
          {figureRows(value)}
          <SpacedButton
            title={trendOpen ? '收起每日趋势' : '查看每日趋势'}
            variant="light"
            onPress={() => setTrendOpen(!trendOpen)}
          />
          {trendOpen && trendRows(value)}
          <AndroidPageSummary>{`数据生成时间：${communityReportDate(value.generatedAt)}`}</AndroidPageSummary>
        </>
      )}
    </Screen>
  );
}

// These are plain functions, so that each card becomes a row of the virtual list.

const figureRows = (analytics: CommunityAnalytics) => (
  <>
    {analyticsSections(analytics).map(({ title, lines }) => (
      <Fragment key={title}>
        <SectionTitle>{title}</SectionTitle>
        <RecordCard lines={lines} />
      </Fragment>
    ))}
    <SectionTitle>课程学习概览</SectionTitle>
    {analytics.courses.map(({ courseId, title, learnerCount }) => (
      <RecordCard key={courseId} title={title} footnote={`${learnerCount} 名学员`} />
    ))}
    {analytics.courses.length === 0 && <Notice>暂无课程数据</Notice>}
    <SectionTitle>活动报名概览</SectionTitle>
    {analytics.activities.map(({ activityId, title, registrationCount, attendedCount }) => (
      <RecordCard
        key={activityId}
        title={title}
        footnote={`${registrationCount} 报名 · ${attendedCount} 到场`}
      />
    ))}
    {analytics.activities.length === 0 && <Notice>暂无活动数据</Notice>}
  </>
);

/**
 * The date serves as React key, so it must be unique within the trend. Money goes through
 * `analyticsAmount`, while member counts and diamonds are printed as they come.
 */
const trendRows = ({ trend }: CommunityAnalytics) =>
  trend.map((day) => (
    <RecordCard
      key={day.date}
      title={`${day.date}（UTC）`}
      lines={[
        `加入 ${day.joinedMembers} · 退出 ${day.exitedMembers}`,
        `成交毛额 ${analyticsAmount(day.rmbGrossMinor)} · 消费钻石 ${day.diamondAmount}`,
      ]}
    />
  ));
