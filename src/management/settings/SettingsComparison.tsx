import { View } from 'react-native';

import { Button, Card, Notice, TextLine } from '../../ui/widgets';
import { type CommunitySettingsDraft, SETTINGS_FIELDS } from './communitySettingsDraft';
import type { CommunitySettingsSnapshot } from './settingsSnapshot';
import { SETTING_LABELS, settingText } from './settingsTexts';

interface ComparisonProps {
  original: CommunitySettingsDraft;
  latest: CommunitySettingsSnapshot;
  draft: CommunitySettingsDraft;
  disabled: boolean;
  onAccept: () => void;
}

export function SettingsComparison({ original, latest, draft, disabled, onAccept }: ComparisonProps) {
  return (
    <Card style={{ marginTop: 12 }}>
      <TextLine kind="title">比较社群设置</TextLine>
      {SETTINGS_FIELDS.map((field) => (
        <View key={field}>
          <TextLine kind="label">{SETTING_LABELS[field]}</TextLine>
          <TextLine>原设置：{settingText(original, field)}</TextLine>
          <TextLine>最新设置：{settingText(latest, field)}</TextLine>
          <TextLine>我的草稿：{settingText(draft, field)}</TextLine>
        </View>
      ))}
      <Notice>价格与有效期一并比较，继续编辑不会自动保存或更改收款主体。</Notice>
      <Button
        title="保留我的修改，按最新设置继续编辑"
        disabled={disabled || !latest.settingsVersion}
        onPress={onAccept}
      />
    </Card>
  );
}
