/*
 * Shows an account's own history: promotion bindings and orders, or redemptions. The screen name
 * picks one of two components, and both read their lists through one hook that pairs a path with
 * the matching parser. Each puts a form above its lists and refreshes a list when the form
 * completes. The redemption side also carries the inventory of codes, unless it is a preview.
 */
import type { AccessContext } from '../../../navigation/access';
import type { Navigate } from '../../../navigation/routes';
import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { Screen } from '../../../ui/widgets';
import { IOSBusinessActionForm } from '../actions/IOSBusinessActionForm';
import { IOSRedemptionInventory } from './IOSRedemptionInventory';
import { parsePersonalHistoryPage, type PersonalHistoryList, personalHistoryPaths } from './personalHistory';
import { Footnote, historyRows, oneListProps, RecordsHeader, twoListsProps } from './recordRows';
import { type RecordViewer, useRecordList } from './useRecordList';

export interface IOSPersonalHistoryScreenProps {
  /** 'growth' shows the promotion history, anything else the redemptions. */
  screen: string;
  token: string;
  accountId: string;
  /**
   * Part of the render scope's identity, together with the account and the token, so the history
   * is tied to the access context it was opened in.
   */
  contextVersion: string;
  access: AccessContext | null;
  navigate: Navigate;
  previewOnly?: boolean;
}
type HistoryProps = IOSPersonalHistoryScreenProps & RecordViewer;

const EYEBROW = 'PERSONAL HISTORY';
/**
 * Maps the kind of a redemption's target to the route that shows it; used by the preview alone.
 */
const TARGET_SCREENS = {
  course: 'courseDetail',
  activity: 'activityDetail',
  community: 'community',
} as const;

export function IOSPersonalHistoryScreen(props: IOSPersonalHistoryScreenProps) {
  const { screen, accountId, token, contextVersion, previewOnly = false } = props;
  const paused = !useIOSRouteFocus().focused;
  const History = screen === 'growth' ? PromotionHistory : RedemptionHistory;
  return (
    <OpaqueRenderScope identity={JSON.stringify([screen, accountId, token, contextVersion, previewOnly])}>
      <History {...props} paused={paused} />
    </OpaqueRenderScope>
  );
}

/**
 * The list name selects both the path and the row format, so the two can't be mixed up. The parser
 * also gets the viewer's account and refuses records of another one.
 */
const useHistory = (viewer: RecordViewer, list: PersonalHistoryList) =>
  useRecordList(viewer, personalHistoryPaths[list], (reply) =>
    parsePersonalHistoryPage(list, viewer.accountId, reply),
  );

function PromotionHistory(props: HistoryProps) {
  const { token, accountId, paused } = props;
  const bindings = useHistory(props, 'bindings');
  // Loaded beside the bindings, but not refreshed by the form above, which refreshes the bindings
  // only.
  const orders = useHistory(props, 'promotionOrders');
  return (
    <Screen
      virtualized
      {...twoListsProps(bindings, orders)}
      keptAbove={
        <>
          <RecordsHeader {...props} eyebrow={EYEBROW} title="本人推广记录" />
          <Footnote>
            佣金记录不等于可提现余额，本页不办理结算或提现。新推广码不会覆盖已有的推广关系。
          </Footnote>
          <IOSBusinessActionForm kind="promotion" {...{ token, accountId }} onCompleted={bindings.refresh} />
        </>
      }
    >
      {historyRows(bindings, '推广绑定', paused)}
      {historyRows(orders, '推广订单', paused)}
    </Screen>
  );
}

function RedemptionHistory(props: HistoryProps) {
  // In a preview the form can't submit, and a target opens through navigate. Otherwise the form
  // gets no such handler, submission is allowed, and the inventory appears below the list.
  const { token, accountId, access, paused, navigate, previewOnly = false } = props;
  const redemptions = useHistory(props, 'redemptions');
  return (
    <Screen
      virtualized
      {...oneListProps(redemptions, paused)}
      keptAbove={
        <>
          <RecordsHeader {...props} eyebrow={EYEBROW} title="本人兑换历史" />
          <Footnote>兑换前请核对目标权益与协议。只处理无需另行付款的兑换，不会自动创建支付订单。</Footnote>
          <IOSBusinessActionForm
            kind="redemption"
            {...{ token, accountId }}
            submissionEnabled={!previewOnly}
            onOpenRedemptionTarget={
              previewOnly ? (kind, id) => navigate(TARGET_SCREENS[kind], id) : undefined
            }
            onCompleted={redemptions.refresh}
          />
        </>
      }
      keptBelow={!previewOnly && <IOSRedemptionInventory {...{ token, accountId, access }} />}
    >
      {historyRows(redemptions, '兑换历史', paused)}
    </Screen>
  );
}
