/*
 * Shows the public offer and the member's own creation codes as two lists on one screen, below a
 * form for activating a code. The inventory is an account's paged list, while the offer is a
 * single object presented as a list of one row. A completed activation refreshes the inventory
 * only.
 */
import { apiRequest } from '../../../core/api';
import { usePagedList } from '../../../core/paging/usePagedList';
import type { Navigate } from '../../../navigation/routes';
import { Screen, SectionTitle } from '../../../ui/widgets';
import type { RecordRow } from '../../recordPage';
import { IOSBusinessActionForm } from '../actions/IOSBusinessActionForm';
import { parseCreationInventory, parseCreationOffer } from './communityRecords';
import { Footnote, RecordsHeader, rows, twoListsProps } from './recordRows';
import { type RecordViewer, useRecordList } from './useRecordList';

export const CREATION_TITLE = '本人创建码库存';

export function CreationRecords(
  props: RecordViewer & { navigate: Navigate; activationPreviewOnly: boolean },
) {
  const { token, accountId, paused, activationPreviewOnly } = props;
  // The account id goes to the parser, which refuses a code whose purchaser is someone else.
  const inventory = useRecordList(props, '/creation-codes/mine/page', (reply) =>
    parseCreationInventory(reply, accountId),
  );
  const offer = usePagedList<RecordRow>({
    scopeKey: `offer:${accountId}`,
    paused,
    replaceOnRefresh: true,
    identify: ({ id }) => id,
    // The page and the size are ignored, as the answer always makes exactly one row.
    async loadPage(_page, _size, signal) {
      // Asked without a token: the offer is the same public text whoever reads it, and the row's
      // fixed id keeps its identity across refreshes.
      const lines = parseCreationOffer(await apiRequest('/creation-codes/offer', { signal }));
      return [{ id: 'public-offer', title: '公开规则（不代表购买资格）', lines }];
    },
  });

  return (
    <Screen
      virtualized
      {...twoListsProps(inventory, offer)}
      keptAbove={
        <>
          <RecordsHeader {...props} eyebrow="CREATION CODE RECORDS" title={CREATION_TITLE} />
          <Footnote>
            {activationPreviewOnly
              ? '本页仅核对输入格式，不代表创建码有效或具备激活资格；服务端激活结果尚未核验。不会购买创建码或发起付款。'
              : '可使用已有创建码创建免费社群；本页不购买创建码、不发起付款。'}
          </Footnote>
          <IOSBusinessActionForm
            kind="activation"
            {...{ token, accountId }}
            submissionEnabled={!activationPreviewOnly}
            onCompleted={inventory.refresh}
          />
        </>
      }
    >
      <SectionTitle>公开说明</SectionTitle>
      {rows(offer, '公开说明', paused)}
      <SectionTitle>本人库存与状态</SectionTitle>
      {rows(inventory, CREATION_TITLE, paused)}
    </Screen>
  );
}
