/*
 * Draws one growth page: the sections to choose from, the list of the chosen one, and the sheets
 * that its rows open. The chosen section sets the right that is needed, and that right decides
 * whether the records hook gets a kind to read. Rows report back through `setDetail` and
 * `setDraft`, whose state opens the sheet over the list.
 */
import { type ReactNode, useState } from 'react';

import { ChoiceRow, Notice, Screen } from '../ui/widgets';
import { AndroidContributionDraftSheet } from './contributions/AndroidContributionDraftSheet';
import { GrowthDetailSheet } from './GrowthDetailSheet';
import { GROWTH_PAGES, type GrowthPageName, type GrowthScope, sectionOf } from './growthPages';
import { growthReadAccess } from './growthReadAccess';
import type { GrowthReadClient } from './records/createGrowthReadClient';
import { GrowthConfig } from './records/GrowthConfig';
import type { ContributionDraftLink, GrowthDetailLink } from './records/growthRecord';
import { useGrowthRecords } from './records/useGrowthRecords';
import { AndroidRedemptionOperations } from './redemption/form/AndroidRedemptionOperations';

interface GrowthContentProps {
  scope: GrowthScope;
  client: GrowthReadClient;
  page: GrowthPageName;
  header: ReactNode;
}

export function GrowthContent({ scope, client, page, header }: GrowthContentProps) {
  const { accountId, access, communityId } = scope;
  const { notice, sections } = GROWTH_PAGES[page];
  // Read at mount only. The page is part of the render scope's identity in
  // `AndroidGrowthReadScreen`, so a section of one page isn't carried over to another.
  const [section, setSection] = useState(sections[0]);
  const [detail, setDetail] = useState<GrowthDetailLink | null>(null);
  const [draft, setDraft] = useState<ContributionDraftLink | null>(null);
  const isAllowed = growthReadAccess(access, accountId, communityId, sectionOf(section).level);
  // A hook can't be skipped, so `null` tells it that there is no list to read: for a refused
  // section, and for 'config', which `GrowthConfig` shows instead.
  const records = useGrowthRecords({
    client,
    kind: isAllowed && section !== 'config' ? section : null,
    onDetail: setDetail,
    onDraft: setDraft,
  });

  // Kept above the virtualized rows. The redemption operations get the scope but not `isAllowed`,
  // so they have to check the right themselves.
  const head = (
    <>
      {header}
      <Notice>{notice}</Notice>
      {page === 'manageRedemptions' && <AndroidRedemptionOperations {...scope} />}
    </>
  );
  // The draft sheet asks for the 'community' right on each render, whatever section is chosen, and
  // disappears once it is lost. Its key is the period, so two periods never share a form.
  return (
    <>
      <Screen virtualized keptAbove={head}>
        {sections.length > 1 && (
          <ChoiceRow
            layout="scrollingChips"
            tone="dark"
            choices={sections.map((value) => ({ value, label: sectionOf(value).label }))}
            selected={section}
            onSelect={setSection}
          />
        )}
        {(section === 'bindings' || section === 'orders') && (
          <Notice>这里显示当前账号的推广记录，可能涉及不同社群。</Notice>
        )}
        {!isAllowed && (
          <Notice danger>
            {section === 'promoters'
              ? '推广员名单仅向当前社群主开放'
              : '未获得此项查看权限，请联系管理员或社群主'}
          </Notice>
        )}
        {isAllowed && section === 'config' && <GrowthConfig client={client} />}
        {records}
      </Screen>
      {detail && (
        <GrowthDetailSheet scope={scope} client={client} link={detail} onClose={() => setDetail(null)} />
      )}
      {draft && growthReadAccess(access, accountId, communityId, 'community') && (
        <AndroidContributionDraftSheet
          key={draft.periodId}
          accountId={accountId}
          communityId={communityId}
          periodId={draft.periodId}
          periodTitle={draft.title}
          onClose={() => setDraft(null)}
        />
      )}
    </>
  );
}
