/*
 * Mounts the four section forms for one merchant profile and gives them a shared set of props.
 * Data goes down from the journey and the base form; news of unsaved edits comes back through
 * onDirtyChange, tagged with the name of the section. The `unkept` map reaches the forms through
 * the UnkeptSections provider instead of props.
 */
import type { MerchantContext } from '../onboarding/merchantAccess';
import type { MerchantJourney } from '../onboarding/merchantJourney';
import { IOSMerchantContactBankForm } from './contact/IOSMerchantContactBankForm';
import { IOSMerchantIdentitySceneForm } from './identity/IOSMerchantIdentitySceneForm';
import { IOSMerchantSupportingMaterials } from './supporting/IOSMerchantSupportingMaterials';
import { IOSMerchantUboForm } from './ubo/IOSMerchantUboForm';
import { UnkeptSections } from './unkeptSections';

interface SectionPanelsProps {
  context: MerchantContext;
  journey: MerchantJourney;
  /** That of the base form. */
  businessScope: string;
  disabled: boolean;
  unkept: Map<string, string>;
  onDirtyChange: (section: string, dirty: boolean) => void;
}

/** The four sections of the application, once the community has a subject. */
export function SectionPanels(props: SectionPanelsProps) {
  const { context, journey, disabled, unkept, onDirtyChange } = props;
  const { merchantProfile: profile, merchantVerification: verification } = journey;
  if (!profile) return null;
  const { application } = journey.providerApplication;
  // An empty scope in the base form counts as not given, hence `||`: with '' there and
  // 'community_services' in the application, the forms get 'community_services'.
  const businessScope = props.businessScope || (application?.businessScope ?? '');
  // The key given here is the one the parent gets back with each dirty flag, so it must stay
  // different for each form.
  const of = (section: string) => ({
    context,
    profile,
    disabled,
    onDirtyChange: (dirty: boolean) => onDirtyChange(section, dirty),
  });
  return (
    <UnkeptSections value={unkept}>
      <IOSMerchantContactBankForm {...of('contact')} />
      <IOSMerchantIdentitySceneForm {...of('identity')} {...{ verification, application, businessScope }} />
      <IOSMerchantUboForm {...of('ubo')} />
      <IOSMerchantSupportingMaterials
        {...of('supporting')}
        businessScope={businessScope}
        salesScenes={application?.salesScenes ?? []}
      />
    </UnkeptSections>
  );
}
