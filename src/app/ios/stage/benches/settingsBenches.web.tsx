/*
 * Mounts the appearance settings and the legal documents, each alone on a screen; the documents
 * are pointed at the production web origin through a fixed setting.
 */
import { PRODUCTION_WEB_ORIGIN } from '../../../../core/settings';
import { IOSAppearanceSettings } from '../../../../ios/account/IOSAppearanceSettings';
import { IOSLegalDocuments } from '../../../../ios/account/IOSLegalDocuments';
import { Screen } from '../../../../ui/widgets';

export function AppearanceBench() {
  return (
    <Screen>
      <IOSAppearanceSettings />
    </Screen>
  );
}

export function LegalBench() {
  return (
    <Screen>
      <IOSLegalDocuments webUrl={PRODUCTION_WEB_ORIGIN} />
    </Screen>
  );
}
