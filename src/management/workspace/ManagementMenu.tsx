/*
 * Lists, group by group, the management entries that the account may open in one community. Each
 * entry is tested alone by the function that also guards the management screen. Groups left
 * without entries are dropped, and if none remain, a sentence says so. Pressing a row hands its
 * place to `open`.
 */
import { Fragment } from 'react';

import {
  androidManagementAllowed,
  androidManagementCommunity,
  androidManagementGroups,
  managementEntry,
} from '../../navigation/managementEntries';
import { AndroidServiceGroup, AndroidServiceRow, AndroidSubpageHeader } from '../../ui/pageChrome';
import { Empty, Notice, Screen, SectionTitle } from '../../ui/widgets';
import type { AdmittedProps, WorkspaceMoves } from './managerProps';

interface MenuProps extends AdmittedProps, WorkspaceMoves {
  scrollScopeCurrent: () => boolean;
}

/**
 * The row for `settings` goes straight to the view `audit`; the other rows name no view.
 */
export function ManagementMenu({ access, accountId, target, back, open, scrollScopeCurrent }: MenuProps) {
  const { communityId } = target;
  // For an admin whose only capability is `content.manage`, one group with the single entry 内容管理
  // remains. Filtering the groups afterwards keeps titles without rows off the screen.
  const groups = androidManagementGroups
    .map(({ title, entries }) => ({
      title,
      entries: entries.filter((entry) => androidManagementAllowed(access, accountId, { communityId, entry })),
    }))
    .filter(({ entries }) => entries.length > 0);

  return (
    <Screen androidCompact androidScrollKey="management-menu" androidScrollScopeCurrent={scrollScopeCurrent}>
      <AndroidSubpageHeader title="社群管理" backLabel="返回我的" onBack={back} />
      <Notice>{androidManagementCommunity(access, accountId, communityId)?.name}</Notice>
      {groups.map(({ title, entries }) => (
        <Fragment key={title}>
          <SectionTitle>{title}</SectionTitle>
          <AndroidServiceGroup>
            {entries.map((entry) => (
              <AndroidServiceRow
                key={entry}
                title={managementEntry(entry)?.label ?? entry}
                onPress={() => open(entry === 'settings' ? { entry, view: 'audit' } : { entry })}
              />
            ))}
          </AndroidServiceGroup>
        </Fragment>
      ))}
      {groups.length === 0 && <Empty>当前社群没有可用的管理菜单。</Empty>}
    </Screen>
  );
}
