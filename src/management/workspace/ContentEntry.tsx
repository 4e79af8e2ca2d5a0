/*
 * Shows the content management of a community or, for the view `reports`, its moderation screen.
 * Reports are reached in two ways: as a place of their own through `open`, or inside the content
 * screen through `renderReports`, where going to `management` closes them instead of navigating.
 */
import { AndroidManagedContentScreen } from '../content/AndroidManagedContentScreen';
import { ModerationScreen } from '../moderation/ModerationScreen';
import type { AdmittedProps, WorkspaceMoves } from './managerProps';

export function ContentEntry(props: AdmittedProps & WorkspaceMoves) {
  const { accountId, token, access, target, navigate, nestedNavigate, back, open } = props;
  const community = { token, communityId: target.communityId };
  if (target.view === 'reports') return <ModerationScreen {...community} navigate={nestedNavigate} />;
  return (
    <AndroidManagedContentScreen
      {...community}
      accountId={accountId}
      contextVersion={access.contextVersion}
      navigate={navigate}
      onBack={back}
      onReports={() => open({ entry: 'content', view: 'reports' })}
      renderReports={(close) => (
        <ModerationScreen
          {...community}
          navigate={(screen, entityId) => (screen === 'management' ? close() : navigate(screen, entityId))}
        />
      )}
    />
  );
}
