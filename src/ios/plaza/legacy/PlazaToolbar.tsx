import { View } from 'react-native';

import { filterLabels } from '../../../social/plaza/plazaFilters';
import {
  PlazaToolbar as ToolbarWithPublishing,
  type PlazaToolbarProps,
} from '../../../social/plaza/PlazaToolbar';
import { useAndroidSocialColors } from '../../../ui/appearance/useAndroidAppearance';
import { useIOSDesign } from '../../../ui/ios/design';
import { ChoiceRow, choicesOf } from '../../../ui/widgets';

export function PlazaToolbar(props: PlazaToolbarProps) {
  const { enabled, theme } = useIOSDesign();
  // The row's labels are Android's, and too faint on the theme's own raised colour.
  const { raised } = useAndroidSocialColors();
  if (!enabled) return <ToolbarWithPublishing {...props} />;
  return (
    <View style={{ borderRadius: theme.radius.control, backgroundColor: raised }}>
      <ChoiceRow
        choices={choicesOf(filterLabels).map((one) => ({ ...one, spokenLabel: `筛选${one.label}` }))}
        selected={props.filter}
        onSelect={props.onFilter}
      />
    </View>
  );
}
