/*
 * Turns an admitted entry and its view into the screen that does the work. The hosted screens
 * share one set of props, whose `navigate` is the nested form, so that their way to `management`
 * leads one step up. A view is opened with `open` and comes back in the props as `target.view`, so
 * no state is kept here.
 */
import type { ReactElement } from 'react';

import { ManageActivitiesScreen } from '../../activities/manage/workspace/ManageActivitiesAndroid';
import { AndroidJoinApplicationsScreen } from '../../communities/applications/AndroidJoinApplicationsScreen';
import { AndroidCourseManagementScreen } from '../../courses/manage/AndroidCourseManagementScreen';
import { AndroidGrowthReadScreen } from '../../growth/AndroidGrowthReadScreen';
import { AndroidMerchantOperationsScreen } from '../../merchant/operations/workspace/AndroidMerchantOperationsScreen';
import { AndroidMerchantOnboardingScreen } from '../../merchant/onboarding/AndroidMerchantOnboardingScreen';
import type { ManagementEntryId } from '../../navigation/managementEntries';
import { AndroidOwnerRefundReview } from '../../merchant/refunds/owner/AndroidOwnerRefundReview';
import { Button } from '../../ui/widgets';
import { AndroidCommunityMembers } from '../members/AndroidCommunityMembers';
import { AndroidCommunitySettingsEditor } from '../settings/AndroidCommunitySettingsEditor';
import { AndroidResourcesScreen } from '../../wallet/plans/AndroidResourcesScreen';
import { AndroidCommunityReportsScreen } from '../reports/AndroidCommunityReportsScreen';
import { ContentEntry } from './ContentEntry';
import type { AdmittedProps, WorkspaceMoves } from './managerProps';

/**
 * `entry` is optional within `target`. Passed on its own it is certain to be there, and the switch
 * needs no case for the menu.
 */
interface EntryScreenProps extends AdmittedProps, WorkspaceMoves {
  entry: ManagementEntryId;
}

/** The screen behind each entry of the menu, and behind its views. */
export function EntryScreen(props: EntryScreenProps): ReactElement {
  const { accountId, token, access, commerceFeaturesEnabled, entry, back, open, nestedNavigate } = props;
  const { communityId, view } = props.target;
  const { contextVersion } = access;
  const common = { accountId, token, access, communityId, navigate: nestedNavigate };

  // There is no default on purpose of the return type: under strict null checks, an entry ID
  // without a case would let the function end without an element, which does not compile.
  switch (entry) {
    case 'community':
      // The same editor as under `settings`, but without `onAudit`, so it is given no way to the
      // audit from here.
      return <AndroidCommunitySettingsEditor {...common} onBack={back} />;

    case 'settings':
      // The menu opens `settings` with this view already set. The editor below appears for the
      // entry without it, for instance on the way back from the audit.
      if (view === 'audit') return <AndroidCommunityReportsScreen {...common} kind="audit" />;

      return (
        <AndroidCommunitySettingsEditor
          {...common}
          onBack={back}
          onAudit={() => open({ entry, view: 'audit' })}
        />
      );

    case 'members':
      if (view === 'applications') return <AndroidJoinApplicationsScreen {...common} />;

      if (view === 'records') return <AndroidCommunityReportsScreen {...common} kind="members" />;

      return (
        <AndroidCommunityMembers
          {...common}
          managementMode={entry}
          onBack={back}
          onJoinApplications={() => open({ entry, view: 'applications' })}
          onMemberRecords={() => open({ entry, view: 'records' })}
        />
      );

    case 'permissions':
      // `managementMode` tells the shared member screen which of its two entries it serves. The
      // ways to applications and records are passed only under `members`.
      return <AndroidCommunityMembers {...common} managementMode={entry} onBack={back} />;

    case 'resources':
      return <AndroidResourcesScreen {...common} />;

    case 'content':
      return <ContentEntry {...props} />;

    case 'activities':
      return <ManageActivitiesScreen {...common} {...{ contextVersion, commerceFeaturesEnabled }} />;

    case 'courses':
      return <AndroidCourseManagementScreen {...common} contextVersion={contextVersion} />;

    case 'merchant':
      return <AndroidMerchantOnboardingScreen {...common} />;

    case 'finance':
    case 'invoices':
      // Within these two cases `entry` has the type `'finance' | 'invoices'`, so it can serve as
      // the mode directly.
      return <AndroidMerchantOperationsScreen {...common} mode={entry} />;

    case 'refunds':
      return <AndroidOwnerRefundReview {...common} />;

    case 'growth': {
      // One button leads to and fro: with the view `contributions` it goes back, otherwise it
      // opens that view. `as const` keeps each position of the tuple and the literal modes;
      // without it, `mode` would widen to a plain string.
      const [title, onPress, mode] =
        view === 'contributions'
          ? (['返回推广管理', back, 'contributions'] as const)
          : (['贡献激励', () => open({ entry, view: 'contributions' }), 'growth'] as const);
      const above = <Button title={title} variant="light" onPress={onPress} />;
      return <AndroidGrowthReadScreen {...common} mode={mode} above={above} />;
    }

    case 'redemptions':
      // The growth screen again, chosen by its mode, but without the button above that switches
      // views.
      return <AndroidGrowthReadScreen {...common} mode="manageRedemptions" />;

    case 'creation-codes':
      return <AndroidGrowthReadScreen {...common} mode="creationCodes" />;

    case 'analytics':
      return <AndroidCommunityReportsScreen {...common} kind="analytics" />;
  }
}
