/*
 * Lays out a page with a single list of records, with an introduction that depends on the kind.
 * The list scrolls as rows below a part that stays mounted, and pulling the page refreshes the
 * list alone; the resource summary has its own reload button.
 */
import { Screen, SpacedButton } from '../../ui/widgets';
import type { OperationalKind } from '../finance/parseOperationalRead';
import { Footnote, RecordsHeader } from '../growth/records/recordRows';
import { IOSCommunityResourceSummary } from './IOSCommunityResourceSummary';
import { RECORD_LABELS, recordSection } from './recordSection';
import { type RecordsView, useOperationalList } from './useOperationalList';

interface SingleRecordsProps extends RecordsView {
  kind: OperationalKind;
  owner: boolean;
  onOnboarding: () => void;
}

export function SingleRecords({ kind, owner, onOnboarding, ...view }: SingleRecordsProps) {
  // `navigate` is held back from the summary, which gets `onRecharge` instead.
  const { navigate, ...viewer } = view;
  // The recharge callback tests this too, so a press that comes while the page is paused leads
  // nowhere.
  const { paused } = view;
  const list = useOperationalList(view, kind);
  // A purchase that is under way must outlast any scrolling, so the summary is no row of the list.
  const top = (
    <>
      <RecordsHeader eyebrow="READ-ONLY RECORDS" title={RECORD_LABELS[kind]} {...{ paused, navigate }} />
      <Footnote>
        {kind === 'merchant'
          ? '仅展示已保存的申请状态，不代表微信 APP 收款或自动开票已就绪。本页不提交或同步开通。'
          : '查看当前版本、资源总额度和历史权益；总额度不等于剩余用量，也不代表可以购买。'}
      </Footnote>
      {kind === 'resources' && (
        <IOSCommunityResourceSummary
          {...viewer}
          owner={owner}
          onRecharge={() => paused || navigate('diamonds')}
        />
      )}
      {kind === 'merchant' && (
        <SpacedButton title="准备商家办理资料" disabled={paused} onPress={onOnboarding} />
      )}
    </>
  );
  return (
    <Screen virtualized keptAbove={top} refreshing={list.loading} onRefresh={list.refresh}>
      {recordSection(list, kind, paused)}
    </Screen>
  );
}
