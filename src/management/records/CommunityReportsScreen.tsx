import { useState } from 'react';

import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { ChoiceRow, Header, Notice, Screen, SpacedButton } from '../../ui/widgets';
import type { CommunityReportKind } from '../reports/reportAccess';
import type { ReviewerProps } from '../reviewerProps';
import { Analytics } from './Analytics';
import { mayReadRecords } from './recordRights';
import { ReportList } from './ReportList';
import { useMemberExport } from './useMemberExport';

const MODES = [
  { value: 'members', label: '成员操作日志' },
  { value: 'audit', label: '经营审计' },
  { value: 'analytics', label: '经营统计' },
] as const;

/** All three reports and the export on one page. Nothing leads here on Android, which has the data centre. */
export function CommunityReportsScreen(props: ReviewerProps & { initialMode?: CommunityReportKind }) {
  const { token, accountId, communityId, access, initialMode = 'members' } = props;
  const [chosen, setChosen] = useState(initialMode);
  const memberExport = useMemberExport(props);
  const modes = MODES.filter(({ value }) => mayReadRecords(access, props, value));
  const mode = (modes.find(({ value }) => value === chosen) ?? modes[0])?.value;

  // Whoever may export may also read the figures, so there is no export without a mode.
  if (!mode) {
    return (
      <Screen>
        <Notice>当前社群未授予日志、统计或导出权限。</Notice>
      </Screen>
    );
  }

  const top = (
    <>
      <Header eyebrow="COMMUNITY RECORDS" title="社群日志与经营数据" />
      <ChoiceRow choices={modes} selected={mode} onSelect={setChosen} layout="chips" role="button" />
      {memberExport.message !== '' && <Notice>{memberExport.message}</Notice>}
      {memberExport.allowed && (
        <>
          <Notice>成员导出包含手机号，请仅分享给获授权的人员；不导出微信身份标识。</Notice>
          <SpacedButton
            title="导出成员 CSV 文件"
            disabled={!memberExport.canStart}
            onPress={memberExport.start}
          />
          {!memberExport.isClean && (
            <SpacedButton title="重试清理成员临时文件" onPress={memberExport.retryCleanup} />
          )}
        </>
      )}
    </>
  );
  const view = { token, communityId, top };
  return (
    <OpaqueRenderScope identity={[token, accountId, communityId, mode].join(':')}>
      {mode === 'analytics' ? (
        <Analytics {...view} />
      ) : (
        <ReportList {...view} accountId={accountId} onRefreshAccess={props.onRefreshAccess} mode={mode} />
      )}
    </OpaqueRenderScope>
  );
}
