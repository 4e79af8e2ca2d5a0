import { shutFlag } from '../../../core/release/shutFlag';
import { type IOSScreen, iosScreen } from '../iosScreen';
import { androidBenchTable } from './androidBenchTable.web';

/** What no route shows, by the name in `#ios/bench/NAME`. Never import a bench at the top. */
export const benchTable: Record<string, IOSScreen> = {
  activities: iosScreen(
    () => import('../../../ios/activities/workbench/IOSActivitiesWorkbench'),
    ({ IOSActivitiesWorkbench }, { token, accountId, communityId, contextVersion, navigate }) => (
      <IOSActivitiesWorkbench
        context={{ token, accountId, communityId }}
        contextVersion={contextVersion}
        onExit={() => navigate('management', communityId)}
      />
    ),
  ),
  appearance: iosScreen(
    () => import('./benches/settingsBenches.web'),
    ({ AppearanceBench }) => <AppearanceBench />,
  ),
  authoringControls: iosScreen(
    () => import('./benches/AuthoringControlsBench.web'),
    ({ AuthoringControlsBench }) => <AuthoringControlsBench />,
  ),
  ...androidBenchTable,
  checkout: iosScreen(
    () => import('./benches/CheckoutBench.web'),
    ({ CheckoutBench }) => <CheckoutBench />,
  ),
  invoices: iosScreen(
    () => import('../../../ios/finance/invoices/IOSCustomerInvoices'),
    ({ IOSCustomerInvoices }, { token, accountId, entityId, navigate }) => (
      <IOSCustomerInvoices
        scope={{ accountId, token }}
        initialOrderId={entityId}
        operationsEnabled={shutFlag('invoiceOperationsEnabled')()}
        onExit={() => navigate('account')}
      />
    ),
  ),
  contentRecords: iosScreen(
    () => import('../../../ios/content/IOSCommunityContentRecords'),
    ({ IOSCommunityContentRecords }, { token, communityId, navigate }) => (
      <IOSCommunityContentRecords {...{ token, communityId }} onExit={() => navigate('moderation')} />
    ),
  ),
  courseCreator: iosScreen(
    () => import('./benches/CourseBenches.web'),
    ({ CourseCreatorBench }, inputs) => <CourseCreatorBench {...inputs} />,
  ),
  courseEditor: iosScreen(
    () => import('./benches/CourseBenches.web'),
    ({ CourseEditorBench }, inputs) => <CourseEditorBench {...inputs} />,
  ),
  merchantInvoices: iosScreen(
    () => import('./benches/BooksBenches.web'),
    ({ MerchantInvoicesBench }, inputs) => <MerchantInvoicesBench {...inputs} />,
  ),
  merchantOperations: iosScreen(
    () => import('./benches/BooksBenches.web'),
    ({ MerchantOperationsBench }, inputs) => <MerchantOperationsBench {...inputs} />,
  ),
  onboarding: iosScreen(
    () => import('../../../ios/merchant/onboarding/IOSMerchantOnboardingScreen'),
    ({ IOSMerchantOnboardingScreen }, { token, accountId, communityId, entityId, navigate }) => (
      <IOSMerchantOnboardingScreen
        context={{ token, accountId, communityId: entityId ?? communityId }}
        uploadsEnabled={shutFlag('merchantUploadsEnabled')()}
        onExit={() => navigate('account')}
      />
    ),
  ),
  planPanel: iosScreen(
    () => import('./benches/PlanPanelBench.web'),
    ({ PlanPanelBench }, inputs) => <PlanPanelBench {...inputs} />,
  ),
  plazaPieces: iosScreen(
    () => import('./benches/PlazaPiecesBench.web'),
    ({ PlazaPiecesBench }) => <PlazaPiecesBench />,
  ),
  post: iosScreen(
    () => import('./benches/PostBench.web'),
    ({ PostBench }, inputs) => <PostBench {...inputs} />,
  ),
  kit: iosScreen(
    () => import('./benches/KitBench.web'),
    ({ KitBench }) => <KitBench />,
  ),
  legal: iosScreen(
    () => import('./benches/settingsBenches.web'),
    ({ LegalBench }) => <LegalBench />,
  ),
  notice: iosScreen(
    () => import('./benches/publishingBenches.web'),
    ({ NoticeBench }, inputs) => <NoticeBench {...inputs} />,
  ),
  postForm: iosScreen(
    () => import('./benches/PostFormBench.web'),
    ({ PostFormBench }, inputs) => <PostFormBench {...inputs} />,
  ),
  quickForm: iosScreen(
    () => import('./benches/publishingBenches.web'),
    ({ QuickFormBench }, inputs) => <QuickFormBench {...inputs} />,
  ),
  scene: iosScreen(
    () => import('./benches/SceneBench.web'),
    ({ SceneBench }) => <SceneBench />,
  ),
  store: iosScreen(
    () => import('./benches/StoreBench.web'),
    ({ StoreBench }) => <StoreBench />,
  ),
  socialFeed: iosScreen(
    () => import('../../../ios/plaza/SocialPlazaFeed'),
    ({ SocialPlazaFeed }, { token, accountId, navigate }) => (
      <SocialPlazaFeed {...{ token, accountId, navigate }} />
    ),
  ),
  refundDrafts: iosScreen(
    () => import('./benches/MerchantRefundsBench.web'),
    ({ MerchantRefundsBench }, inputs) => <MerchantRefundsBench {...inputs} recoveryEnabled={false} />,
  ),
  refundReviews: iosScreen(
    () => import('./benches/MerchantRefundsBench.web'),
    ({ MerchantRefundsBench }, inputs) => <MerchantRefundsBench {...inputs} />,
  ),
  verification: iosScreen(
    () => import('./benches/VerificationBench.web'),
    ({ VerificationBench }) => <VerificationBench />,
  ),
  withdrawal: iosScreen(
    () => import('../../../ios/finance/withdrawal/IOSWithdrawalScreen'),
    ({ IOSWithdrawalScreen }, { token, accountId, navigate }) => (
      <IOSWithdrawalScreen
        {...{ token, accountId, navigate }}
        submissionEnabled={shutFlag('submissionEnabled')()}
        kycProtocolEnabled={shutFlag('kycProtocolEnabled')()}
        kycMaterialUploadsEnabled={shutFlag('kycMaterialUploadsEnabled')()}
      />
    ),
  ),
};
