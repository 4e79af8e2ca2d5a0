import { LoadingMark, type BrandLoadingIndicatorProps } from '../../widgets/BrandLoadingIndicator';
import { Skeleton, type SkeletonRowsProps } from '../../widgets/SkeletonRows';
import { StartupMark } from '../../widgets/StartupBrandAnimation';
import { styles } from './styles';
import { useReducedMotionPreference } from './useReducedMotionPreference';

export function BrandLoadingIndicator(props: BrandLoadingIndicatorProps) {
  return <LoadingMark {...props} styles={styles} reduceMotion={useReducedMotionPreference()} />;
}

export function StartupBrandAnimation() {
  return <StartupMark styles={styles} reduceMotion={useReducedMotionPreference()} />;
}

export function SkeletonRows(props: SkeletonRowsProps) {
  return <Skeleton {...props} styles={styles} />;
}
