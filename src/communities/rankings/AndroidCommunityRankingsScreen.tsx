import { useAndroidSocialColors } from '../../ui/appearance/useAndroidAppearance';
import { AndroidRootPageIntro } from '../../ui/pageChrome';
import { CommunityRankingsScreen, type RankingsProps } from './CommunityRankingsScreen';

export function AndroidCommunityRankingsScreen(props: RankingsProps) {
  const palette = useAndroidSocialColors();
  const renderHeader = (goBack: () => void) => (
    <AndroidRootPageIntro title="排行榜" actionLabel="返回社群" onAction={goBack} />
  );
  return <CommunityRankingsScreen {...props} presentation={{ palette, renderHeader }} />;
}
