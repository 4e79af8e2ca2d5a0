import { ContextBar, type CommunityContextBarProps } from '../../community/CommunityContextBar';
import { GlyphIcon } from './GlyphIcon';
import { styles } from './styles';

export function CommunityContextBar(props: CommunityContextBarProps) {
  return <ContextBar {...props} styles={styles} Icon={GlyphIcon} />;
}
