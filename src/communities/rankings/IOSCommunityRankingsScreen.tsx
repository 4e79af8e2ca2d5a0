import { useIOSDesign } from '../../ui/ios/design';
import { Button, Header } from '../../ui/widgets';
import { CommunityRankingsScreen, type RankingsProps } from './CommunityRankingsScreen';

export function IOSCommunityRankingsScreen(props: RankingsProps) {
  const palette = useIOSDesign().theme.colors;
  const renderHeader = (goBack: () => void) => (
    <Header title="排行榜" action={<Button title="返回社群" variant="light" onPress={goBack} />} />
  );
  return <CommunityRankingsScreen {...props} presentation={{ palette, renderHeader }} />;
}
