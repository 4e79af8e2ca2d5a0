/*
 * Shows one community's contribution records, either as the member's own history or as the list
 * the account may see. One flag picks the path, the parser, the title and the texts together.
 * Outside the personal history a contribution can be submitted, and with team access a chosen
 * record opens a review form above the list. Both forms refresh the list when they are done.
 */
import { useState } from 'react';

import type { Navigate } from '../../../navigation/routes';
import { SightMark } from '../../../ui/SightMark';
import { Screen, SectionTitle } from '../../../ui/widgets';
import { contributionPath } from '../actions/businessActionDraft';
import { IOSBusinessActionForm } from '../actions/IOSBusinessActionForm';
import { IOSGrowthManagement } from '../management/IOSGrowthManagement';
import { parseContributionRecords, parsePersonalContributionRecords } from './communityRecords';
import { Footnote, oneListProps, RecordsHeader, rows } from './recordRows';
import { type RecordViewer, useRecordList } from './useRecordList';

interface ContributionRecordsProps extends RecordViewer {
  communityId: string;
  communityName: string;
  /**
   * False for the personal history, where the screen that renders this list rules it out, so no
   * review can be chosen there.
   */
  teamReadAllowed: boolean;
  /** The member's own history, only to be read. */
  personalOnly: boolean;
  navigate: Navigate;
}

export const contributionsTitle = (personalOnly: boolean) => (personalOnly ? '我的贡献' : '社群贡献记录');

export function ContributionRecords(props: ContributionRecordsProps) {
  const { token, accountId, communityId, paused, teamReadAllowed, personalOnly } = props;
  // The chosen id is also the key of the review form, so another choice mounts a new form instead
  // of carrying inputs over to a different record.
  const [chosenId, onChoose] = useState<string | null>(null);
  const path = contributionPath(communityId, personalOnly ? 'events/mine/page' : 'events/page');
  // The personal parser needs the page and its size to check the answer against what was asked.
  // The other one needs to know whether records of other members may appear.
  const list = useRecordList(props, path, (reply, page, pageSize) =>
    personalOnly
      ? parsePersonalContributionRecords(reply, accountId, communityId, page, pageSize)
      : parseContributionRecords(reply, accountId, communityId, teamReadAllowed),
  );
  const member = { token, accountId, communityId };
  const reach = teamReadAllowed ? '仅显示当前账号有权查看的记录。' : '仅显示本人在当前社群的贡献记录。';

  return (
    <Screen
      virtualized
      {...oneListProps(list, paused)}
      keptAbove={
        <>
          <RecordsHeader {...props} eyebrow="CONTRIBUTION HISTORY" title={contributionsTitle(personalOnly)} />
          <SectionTitle>{props.communityName}</SectionTitle>
          <Footnote>
            {personalOnly
              ? '仅查询本人在所选社群的历史，身份或角色变化不会扩大为团队记录。本页不提交、审核、发奖或结算，不承诺收益。'
              : `${reach}提交后仍需审核，本页不审核或结算，不承诺收益。`}
          </Footnote>
          {!personalOnly && (
            <IOSBusinessActionForm kind="contribution" {...member} onCompleted={list.refresh} />
          )}
          {teamReadAllowed && chosenId !== null && (
            <>
              <SightMark cue={chosenId} />
              <IOSGrowthManagement
                key={chosenId}
                operation="review"
                {...member}
                targetId={chosenId}
                onConfirmed={list.refresh}
              />
            </>
          )}
        </>
      }
    >
      {rows(list, personalOnly ? '本人贡献记录' : '贡献记录', paused, {
        review: teamReadAllowed ? { chosenId, onChoose } : undefined,
      })}
    </Screen>
  );
}
