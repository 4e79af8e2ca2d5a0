/*
 * Hosts the menu or the screen of an entry and gives both their ways through the workspace. The
 * outer component provides a scoped navigation, and the inner one must lie below that provider in
 * order to read it. What is shown follows from the target alone: a move calls `navigate` with
 * another target.
 */
import { useContext, useMemo } from 'react';

import {
  androidManagementParent,
  androidManagementTarget,
  scopeAndroidManagementNavigation,
} from '../../navigation/managementTarget';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import { EntryScreen } from './EntryScreen';
import { ManagementMenu } from './ManagementMenu';
import type { AdmittedProps, WorkspaceMoves } from './managerProps';

interface WorkspaceProps extends AdmittedProps {
  menuScrollScopeCurrent: () => boolean;
}

export function ScopedManagementWorkspace(props: WorkspaceProps) {
  const navigation = useContext(AndroidNavigationContext);
  // With a new object, every form and back handler inside would register again.
  const scoped = useMemo(() => navigation && scopeAndroidManagementNavigation(navigation), [navigation]);
  return (
    <AndroidNavigationContext value={scoped}>
      <ManagementWorkspace {...props} />
    </AndroidNavigationContext>
  );
}

function ManagementWorkspace({ menuScrollScopeCurrent, ...props }: WorkspaceProps) {
  const { target, navigate } = props;
  const { communityId, entry, view } = target;
  const navigation = useContext(AndroidNavigationContext);

  const moves = useMemo((): WorkspaceMoves => {
    function back(): void {
      const previous = navigation?.previousRoute();
      // Only the bare community ID counts as the menu: `c1` does, `c1|settings` does not.
      const cameFromMenu = previous?.screen === 'management' && previous.entityId === communityId;
      // The menu opens the audit directly. Its parent, `c1|settings`, would then be a screen that
      // the user had not come through.
      if (view === 'audit' && cameFromMenu) return navigate('management', communityId);
      const parent = androidManagementParent(androidManagementTarget({ communityId, entry, view }));
      // The menu itself has no parent, so its way back leaves the workspace.
      if (parent) navigate('management', parent.entityId);
      else navigate('account');
    }
    return {
      back,
      open: (place) => navigate('management', androidManagementTarget({ communityId, ...place })),
      // An entity ID passed along with `management` is dropped, because `back` works out the
      // destination itself.
      nestedNavigate: (screen, entityId) => (screen === 'management' ? back() : navigate(screen, entityId)),
    };
  }, [navigation, navigate, communityId, entry, view]);

  if (entry) return <EntryScreen {...props} {...moves} entry={entry} />;
  return <ManagementMenu {...props} {...moves} scrollScopeCurrent={menuScrollScopeCurrent} />;
}
