/*
 * Tries out the design hook and the two route hooks for unsaved changes and for going back. The
 * style choice writes straight to the appearance preferences, while the text field and the switch
 * only feed local state that the route hooks watch. None of it is submitted anywhere.
 */
import { useState } from 'react';
import { Text } from 'react-native';

import { appearanceLabels } from '../../../../ui/ios/appearancePreferences';
import { useIOSDesign } from '../../../../ui/ios/design';
import { useIOSPanelBack, useIOSUnsavedChanges } from '../../../../ui/ios/routeContext';
import { ChoiceRow, Field, Screen, SectionTitle, SwitchRow } from '../../../../ui/widgets';

/**
 * The labels come from the shared table, so the wording here follows that of the preferences.
 */
const styles = (['light', 'dark', 'goldglass'] as const).map((value) => ({
  value,
  label: appearanceLabels[value],
}));

/** What a scene and the design give to any screen, with a bare control for each. */
export function SceneBench() {
  const { theme, preferences, updateAppearance } = useIOSDesign();
  const [text, setText] = useState('');
  const [hasPanel, setHasPanel] = useState(false);
  // Any text counts as unsaved, even a space; emptying the field lifts the guard.
  useIOSUnsavedChanges(text !== '');
  // The switch stands in for an open panel: while it is on, going back runs the callback, which
  // turns it off.
  useIOSPanelBack(() => setHasPanel(false), hasPanel);
  return (
    <Screen>
      <SectionTitle>useIOSDesign</SectionTitle>
      <Text style={[theme.typography.body, { color: theme.colors.text }]}>theme.colors.text</Text>
      <ChoiceRow
        choices={styles}
        selected={preferences.style}
        onSelect={(style) => void updateAppearance({ style })}
      />
      <SectionTitle>useIOSRouteFocus</SectionTitle>
      <Field placeholder="useIOSUnsavedChanges" value={text} onChangeText={setText} />
      <SwitchRow title="useIOSPanelBack" value={hasPanel} onChange={setHasPanel} />
    </Screen>
  );
}
