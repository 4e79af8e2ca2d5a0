import { androidAppearanceStyles } from '../../ui/appearance/preferences';
import { useAndroidAppearance } from '../../ui/appearance/useAndroidAppearance';
import { AndroidPageSummary } from '../../ui/pageChrome';
import { Button, ChoiceRow, Header, Notice, Screen, SectionTitle, SwitchRow } from '../../ui/widgets';
import { AppearanceRange } from './AppearanceRange';

/** Edits the stored appearance, which every screen follows at once. */
export function AndroidAppearanceScreen({ onBack }: { onBack: () => void }) {
  const { preferences, loaded, writable, error, update, reload } = useAndroidAppearance();
  const disabled = !loaded || !writable;
  return (
    <Screen androidCompact>
      <Header
        eyebrow="APPEARANCE"
        title="外观与风格"
        action={<Button title="返回" variant="light" onPress={onBack} />}
      />
      {error !== '' && <Notice danger>{error}</Notice>}
      {loaded && !writable && <Button title="重试读取外观" onPress={reload} />}

      <SectionTitle>选择风格</SectionTitle>
      <ChoiceRow
        role="radio"
        tone="dark"
        choices={androidAppearanceStyles}
        selected={preferences.style}
        disabled={disabled}
        onSelect={(style) => void update({ style })}
      />

      <SectionTitle>魔色效果</SectionTitle>
      <AppearanceRange
        title="透明度"
        value={preferences.transparency}
        disabled={disabled}
        onChange={(transparency) => void update({ transparency })}
      />
      <AndroidPageSummary>数值越低底色越深，越高则面板和线条越淡。</AndroidPageSummary>
      <AppearanceRange
        title="磨砂强度"
        value={preferences.frostStrength}
        disabled={disabled}
        onChange={(frostStrength) => void update({ frostStrength })}
      />
      <AndroidPageSummary>静态细颗粒，不遮挡内容；系统高对比度会关闭透明纹理。</AndroidPageSummary>

      <SectionTitle>辅助显示</SectionTitle>
      <SwitchRow
        title="减少动态效果"
        value={preferences.reduceMotion}
        disabled={disabled}
        onChange={(reduceMotion) => void update({ reduceMotion })}
      />
      <AndroidPageSummary>同时遵守系统的减少动态效果设置。</AndroidPageSummary>
    </Screen>
  );
}
