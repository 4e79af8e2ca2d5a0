/*
 * Decides whether the account may open a management target, and shows either a refusal with a way
 * back or the workspace. The target text is parsed and checked against the access context before
 * anything else, so the workspace receives `access` and `target` as non-null values. Around it lie
 * a store of scroll offsets and a render scope, each tied to an identity of its own.
 */
import { useContext } from 'react';

import { useScoped } from '../../core/currentness/useScoped';
import { readMemberAccess } from '../../core/session/memberAccess';
import { androidManagementAllowed } from '../../navigation/managementEntries';
import { parseAndroidManagementTarget } from '../../navigation/managementTarget';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import { useLatest } from '../../navigation/useLatest';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { AndroidSubpageHeader } from '../../ui/pageChrome';
import {
  AndroidScrollMemoryContext,
  type ScrollOffsets,
} from '../../ui/scrollMemory/AndroidScrollMemoryContext';
import { Notice, Screen } from '../../ui/widgets';
import { ScopedManagementWorkspace } from './ManagementWorkspace';
import type { ManagerProps } from './managerProps';

export interface AndroidManagementScreenProps extends ManagerProps {
  /** Community, entry and view. Without it, the menu of the current community opens. */
  target?: string;
}

export function AndroidManagementScreen({ target: given, ...manager }: AndroidManagementScreenProps) {
  const { accountId, token, access, navigate } = manager;
  const text = given ?? access?.currentCommunity?.communityId;
  const target = parseAndroidManagementTarget(text);
  const allowed = target !== null && androidManagementAllowed(access, accountId, target);

  const navigationScope = useContext(AndroidNavigationContext)?.scopeIdentity();
  const { contextVersion, role, capabilities } = readMemberAccess(access);
  // As text, equal rights give an equal value even when a later access context brings new objects.
  const rights = JSON.stringify([role, capabilities]);
  // The key names the community but not the entry or view. Going from `c1|members` back to the
  // menu `c1` therefore leaves it equal, as long as both are allowed and the rights stay the same.
  const memory = useScoped(
    [accountId, token, contextVersion, target?.communityId, navigationScope, rights, allowed],
    (isLatest): { offsets: ScrollOffsets; isLatest: () => boolean } => ({ offsets: new Map(), isLatest }),
  );
  const showsMenu = useLatest(allowed && !target.entry);

  // A true `allowed` also narrows `target` to non-null, since it is a constant built from that
  // test. `access` needs a test of its own.
  if (!allowed || !access) {
    return (
      <Screen androidCompact>
        <AndroidSubpageHeader title="社群管理" backLabel="返回我的" onBack={() => navigate('account')} />
        <Notice danger>未获得授权，请联系管理员或社群主</Notice>
      </Screen>
    );
  }
  // This identity holds the whole text, so a change of entry or view changes it, while the offsets
  // outside it can stay.
  return (
    <AndroidScrollMemoryContext value={memory.offsets}>
      <OpaqueRenderScope identity={JSON.stringify([accountId, token, contextVersion, text])}>
        <ScopedManagementWorkspace
          {...manager}
          access={access}
          target={target}
          menuScrollScopeCurrent={() => memory.isLatest() && showsMenu.current}
        />
      </OpaqueRenderScope>
    </AndroidScrollMemoryContext>
  );
}
