import { View } from 'react-native';

import { androidDateTime } from '../../../core/dateTime';
import { androidStatusLabel } from '../../../core/messages/mobileErrorMessage';
import { useReported } from '../../../navigation/useReported';
import { useOpaqueRenderKey } from '../../../navigation/useOpaqueRenderKey';
import { AndroidEditorButton, AndroidSemanticText } from '../../../ui/pageChrome';
import { Card, Field, Notice, Outcome, SectionTitle } from '../../../ui/widgets';
import { formStyles } from '../formStyles';
import { type PanelReports, usePanelReports } from '../usePanelReports';
import { MAX_REASON_LENGTH } from './activityListingJournal';
import type { ListingOutcome } from './createActivityListingClient';
import { activityListingBlockReason } from './listingSnapshot';
import type { ListingScope } from './openActivityListingClient';
import { useListingPanel } from './useListingPanel';

export interface AndroidActivityListingPanelProps extends ListingScope, PanelReports {
  contextVersion: string;
  /** Folded, the panel may still hold a reason. */
  onReasonChange?: (hasReason: boolean) => void;
}

/** Takes an activity off public display and puts it back. */
export function AndroidActivityListingPanel(props: AndroidActivityListingPanelProps) {
  const { accountId, token, communityId, activityId, contextVersion } = props;
  const identity = [accountId, token, communityId, activityId, contextVersion].join(':');
  return <ListingPanel key={useOpaqueRenderKey(identity)} {...props} />;
}

function ListingPanel(props: AndroidActivityListingPanelProps) {
  const panel = useListingPanel(props);
  const { outcome, busy, message } = panel;
  usePanelReports(props, panel.open, panel.close);
  useReported(panel.hasReason, props.onReasonChange);
  if (!panel.open) return <AndroidEditorButton title="活动上下架" variant="light" onPress={panel.load} />;
  return (
    <Card style={formStyles.titledCard}>
      <View>
        <SectionTitle>活动上下架</SectionTitle>
        {message !== '' && <Outcome danger={panel.failed}>{message}</Outcome>}
        {busy && <Notice>正在核对活动上下架状态…</Notice>}
      </View>
      {outcome && <Listing panel={panel} outcome={outcome} />}
      <AndroidEditorButton title="核对当前上下架状态" variant="light" disabled={busy} onPress={panel.load} />
      <AndroidEditorButton title="关闭上下架管理" variant="light" disabled={busy} onPress={panel.close} />
    </Card>
  );
}

function Listing({ panel, outcome }: { panel: ReturnType<typeof useListingPanel>; outcome: ListingOutcome }) {
  const { state, activity } = outcome;
  const blockReason = activityListingBlockReason(activity, !activity.isListed);
  const locked = panel.busy || panel.unsettled;
  return (
    <>
      <AndroidSemanticText>{activity.title}</AndroidSemanticText>
      <AndroidSemanticText>公开展示：{activity.isListed ? '已上架' : '已下架'}</AndroidSemanticText>
      <AndroidSemanticText>活动状态：{androidStatusLabel('activity', activity.status)}</AndroidSemanticText>
      <AndroidSemanticText>结束时间：{androidDateTime(activity.endsAt)}</AndroidSemanticText>
      {state === 'confirmed' && <Notice>活动上下架已确认，当前状态已刷新。</Notice>}
      {panel.unsettled && (
        <Notice>上次操作结果暂未确认，当前状态仅供核对，请勿重复提交。记录已保留，请联系管理员。</Notice>
      )}
      {blockReason !== '' && <Notice>{blockReason}</Notice>}
      <Field
        accessibilityLabel="活动上下架原因"
        placeholder="可选，最多1000字"
        value={panel.reason}
        maxLength={MAX_REASON_LENGTH}
        editable={!locked}
        onChangeText={panel.setReason}
      />
      <AndroidEditorButton
        title={activity.isListed ? '下架活动' : '重新上架活动'}
        disabled={locked || blockReason !== ''}
        onPress={panel.change}
      />
    </>
  );
}
