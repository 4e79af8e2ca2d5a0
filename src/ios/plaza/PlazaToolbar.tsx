import { View } from 'react-native';

import { plazaFilters } from '../../social/plaza/createPlazaFeed';
import {
  PlazaToolbar as ToolbarWithPublishing,
  type PlazaToolbarProps,
} from '../../social/plaza/PlazaToolbar';
import { useAndroidSocialColors } from '../../ui/appearance/useAndroidAppearance';
import { useIOSDesign } from '../../ui/ios/design';
import { ChoiceRow } from '../../ui/widgets';
import { filterLabels } from './feedPage';

export function PlazaToolbar(props: PlazaToolbarProps) {
  const { enabled, theme } = useIOSDesign();
  // The row's labels are Android's, and too faint on the theme's own raised colour.
  const { raised } = useAndroidSocialColors();
  if (!enabled) return <ToolbarWithPublishing {...props} />;
  return (
    <View style={{ borderRadius: theme.radius.control, backgroundColor: raised }}>
      <ChoiceRow
        choices={plazaFilters.map((value) => ({
          value,
          label: filterLabels[value],
          spokenLabel: `筛选${filterLabels[value]}`,
        }))}
        selected={props.filter}
        onSelect={props.onFilter}
      />
    </View>
  );
}
