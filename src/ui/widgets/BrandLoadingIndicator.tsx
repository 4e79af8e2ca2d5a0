import { Text, type TextStyle, type ViewStyle } from 'react-native';

import { useSocialStyles } from '../socialStyles/socialStyles';
import { BrandMark } from './BrandMark';
import { Turning } from './loops';
import { Spoken } from './Spoken';
import { useReducedMotionPreference } from './useReducedMotionPreference';

export interface BrandLoadingIndicatorProps {
  label?: string;
  testID?: string;
}

export function BrandLoadingIndicator(props: BrandLoadingIndicatorProps) {
  return <LoadingMark {...props} styles={useSocialStyles()} reduceMotion={useReducedMotionPreference()} />;
}

interface LoadingMarkProps extends BrandLoadingIndicatorProps {
  styles: { brandLoading: ViewStyle; brandLoadingText: TextStyle };
  reduceMotion: boolean;
}

/** The drawing that both kits share. */
export function LoadingMark({ label, testID, styles, reduceMotion }: LoadingMarkProps) {
  const mark = <BrandMark size={28} />;
  return (
    <Spoken accessible role="progressbar" aria-label={label} style={styles.brandLoading} testID={testID}>
      {reduceMotion ? mark : <Turning>{mark}</Turning>}
      <Text maxFontSizeMultiplier={1.5} style={styles.brandLoadingText}>
        {label}
      </Text>
    </Spoken>
  );
}
