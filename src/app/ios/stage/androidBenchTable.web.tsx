import { type IOSScreen, iosScreen } from '../iosScreen';

/** Android's own screens and inputs that no tap reaches. One about a community takes the current one. */
export const androidBenchTable: Record<string, IOSScreen> = {
  'acceptance-join': iosScreen(
    () => import('../../../communities/home/CommunityAndroid'),
    ({ CommunityAndroid }, inputs) => (
      <CommunityAndroid {...inputs} communityId={inputs.entityId ?? inputs.communityId} acceptanceSandbox />
    ),
  ),
  'acceptance-settings': iosScreen(
    () => import('../../../management/settings/acceptance/CommunitySettingsAndroid'),
    ({ CommunitySettingsAndroid }, { token, communityId, navigate }) => (
      <CommunitySettingsAndroid
        {...{ token, communityId, navigate }}
        commerceFeaturesEnabled
        canReadMemberRecords
      />
    ),
  ),
  'community-records': iosScreen(
    () => import('../../../management/records/CommunityReportsScreen'),
    ({ CommunityReportsScreen }, inputs) => <CommunityReportsScreen {...inputs} />,
  ),
  'compact-unlock': iosScreen(
    () => import('../../../social/posts/PostDetailAndroid'),
    ({ PostDetailAndroid }, { token, access, navigate, commerceAvailable, entityId = '' }) => (
      <PostDetailAndroid
        {...{ token, access, navigate }}
        postId={entityId}
        paidContentEnabled={commerceAvailable}
      />
    ),
  ),
  'course-operations': iosScreen(
    () => import('../../../courses/manage/ManageCoursesAndroid'),
    ({ ManageCoursesAndroid }, inputs) => <ManageCoursesAndroid {...inputs} commerceFeaturesEnabled />,
  ),
  'diamond-contract': iosScreen(
    () => import('./benches/DiamondBenches.web'),
    ({ DiamondContractBench }, inputs) => <DiamondContractBench {...inputs} />,
  ),
  'diamond-fixture': iosScreen(
    () => import('./benches/DiamondBenches.web'),
    ({ DiamondFixtureBench }, inputs) => <DiamondFixtureBench {...inputs} />,
  ),
  'join-approvals': iosScreen(
    () => import('../../../management/approvals/JoinApprovalsScreen'),
    ({ JoinApprovalsScreen }, inputs) => <JoinApprovalsScreen {...inputs} />,
  ),
  'management-console': iosScreen(
    () => import('../../../management/console/ManagementAndroid'),
    ({ ManagementAndroid }, inputs) => <ManagementAndroid {...inputs} />,
  ),
  'paged-comments': iosScreen(
    () => import('../../../social/posts/AndroidPostDetailEntry'),
    ({ AndroidPostDetailEntry }, inputs) => (
      <AndroidPostDetailEntry
        {...inputs}
        postId={inputs.entityId ?? ''}
        paidContentEnabled={inputs.commerceAvailable}
        readerCommentsEnabled
      />
    ),
  ),
  'plain-creation': iosScreen(
    () => import('../../../communities/creation/CreateCommunityScreen'),
    ({ CreateCommunityScreen }, inputs) => <CreateCommunityScreen {...inputs} />,
  ),
  'profile-revision': iosScreen(
    () => import('../../../account/profile/ProfileScreen'),
    ({ ProfileScreen }, inputs) => <ProfileScreen {...inputs} />,
  ),
};
