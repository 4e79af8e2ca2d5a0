/*
 * Shows a row with the current style and, when pressed, a panel that edits the shared design
 * state. Each control sends just the field it changes to updateAppearance, and the result comes
 * back through useIOSDesign, so nothing is copied into local state except whether the panel is
 * open. The choices wait for the stored appearance to load, and below them notices and a status
 * line tell how loading and saving went.
 */
import { useState } from 'react';
import { Text } from 'react-native';

import { appearanceLabels } from '../../ui/ios/appearancePreferences';
import { type IOSDesign, useIOSDesign } from '../../ui/ios/design';
import { useIOSPanelBack } from '../../ui/ios/routeContext';
import { useIOSNativeMaterial } from '../../ui/ios/IOSAppearanceBackdrop';
import { Button, Card, ChoiceRow, Notice, Row, SwitchRow } from '../../ui/widgets';
import { useTextStyles } from '../useTextStyles';
import { AppearanceSlider } from './AppearanceSlider';

/**
 * The choices appear in this order. The literal types let a chosen value go straight into the
 * style preference.
 */
const STYLES = ['goldglass', 'dark', 'light'] as const;

/** The row 外观, which folds open the panel of the appearance. */
export function IOSAppearanceSettings() {
  const { preferences } = useIOSDesign();
  const [open, setOpen] = useState(false);
  // Lets a step back fold the panel; `open` tells whether there is one to fold.
  useIOSPanelBack(() => setOpen(false), open);
  return (
    <>
      <Row title="外观" value={appearanceLabels[preferences.style]} onPress={() => setOpen(!open)} />
      {open && <Panel />}
    </>
  );
}

/**
 * The order decides. A running save hides an earlier error, as during a retry, and an error comes
 * before the loading state, so a failed read isn't shown as still reading.
 */
function statusOf({ appearanceSaving, appearanceError, appearanceLoaded }: IOSDesign): string {
  if (appearanceSaving) return '正在保存外观…';
  if (appearanceError) return '请重试后确认保存状态';
  return appearanceLoaded ? '外观保存在此设备' : '正在读取外观…';
}

function Panel() {
  const design = useIOSDesign();
  const { theme, preferences, appearanceLoaded, appearanceError, systemReduceMotion, updateAppearance } =
    design;
  // A missing material only adds a notice. The sliders don't depend on it, so their values can
  // still be set.
  const material = useIOSNativeMaterial();
  // The sliders affect only the goldglass style. Before loading, the style shown may not be the
  // stored one, so they stay off even if it says goldglass.
  const hasGlass = appearanceLoaded && preferences.style === 'goldglass';
  const { footnote } = useTextStyles();
  // The motion switch shows the design's resulting value, not the member's preference, so it reads
  // on when the system asks for less motion, and it is locked then. Of the two error sentences,
  // the one for 'read' promises that the stored settings stay untouched; the other says that the
  // choice on screen isn't saved yet.
  return (
    <Card style={{ gap: theme.spacing.medium }}>
      <ChoiceRow
        role="radio"
        label="外观配色"
        choices={STYLES.map((value) => ({ value, label: appearanceLabels[value] }))}
        selected={preferences.style}
        onSelect={(style) => updateAppearance({ style })}
        disabled={!appearanceLoaded}
      />
      <AppearanceSlider
        title="透明度"
        value={preferences.transparency}
        disabled={!hasGlass}
        onChange={(transparency) => updateAppearance({ transparency })}
      />
      <AppearanceSlider
        title="磨砂强度"
        value={preferences.frost}
        disabled={!hasGlass}
        onChange={(frost) => updateAppearance({ frost })}
      />
      <Text style={footnote}>
        {'魔色采用金色光线与静态细颗粒；透明度和磨砂可分别调整。磨砂为 0 时，不添加模糊与颗粒。'}
      </Text>
      {!material && <Notice>当前版本暂不支持磨砂效果，设置会保留。</Notice>}
      {(design.reduceTransparency || design.highContrast) && (
        <Notice>系统辅助功能已启用，当前优先使用清晰、不透明的背景。</Notice>
      )}
      {appearanceError && (
        <>
          <Notice danger>
            {appearanceError === 'read'
              ? '无法读取已保存的外观，不会覆盖原设置。'
              : '外观设置保存失败，当前选择尚未保存。'}
          </Notice>
          <Button title="重试外观设置" variant="light" onPress={() => design.retryAppearance()} />
        </>
      )}
      <Button title="恢复默认外观" variant="light" onPress={() => design.resetAppearance()} />
      <SwitchRow
        title="减少动画"
        value={design.reduceMotion}
        disabled={!appearanceLoaded || systemReduceMotion}
        onChange={(reduceMotion) => updateAppearance({ reduceMotion })}
      />
      {systemReduceMotion && <Text style={footnote}>系统已开启减少动态效果，应用会保持此设置。</Text>}
      <Text aria-live="polite" style={footnote}>
        {statusOf(design)}
      </Text>
    </Card>
  );
}
