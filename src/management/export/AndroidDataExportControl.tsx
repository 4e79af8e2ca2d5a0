import { StyleSheet, View } from 'react-native';

import { useController } from '../../core/useController';
import { Button, Notice, Outcome } from '../../ui/widgets';
import { androidDataExportPorts } from './androidDataExportPorts';
import { createExportControl, type ExportIdentity } from './createExportControl';
import { EXPORT_TITLES } from './exportTexts';

const WORKING = '正在处理导出…';

/**
 * Saves a list as a CSV file and shares it. Android's save dialog puts the app in the background, and the host
 * has to keep this mounted meanwhile, or nothing is saved.
 */
export function AndroidDataExportControl(identity: ExportIdentity) {
  if (!androidDataExportPorts.available()) return <Notice>本安装包暂未提供安全导出，请更新后重试。</Notice>;
  return <ExportControl {...identity} />;
}

function ExportControl({ accountId, token, target }: ExportIdentity) {
  const { kind, communityId, activityId, courseId } = target;
  const [state, control] = useController(
    () => createExportControl({ accountId, token, target: { kind, communityId, activityId, courseId } }),
    [accountId, token, kind, communityId, activityId, courseId],
  );
  const { isActive, isAuthorised, checking, busy, handle, message } = state;
  const action = (title: string, act: () => Promise<void>) => (
    <Button title={title} variant="light" disabled={busy || !isActive} onPress={() => void act()} />
  );
  return (
    <View style={styles.control}>
      {message !== '' && <Outcome inPlace>{message}</Outcome>}
      {busy && !isAuthorised && !checking && <Notice>{WORKING}</Notice>}
      {isAuthorised && action(busy ? WORKING : EXPORT_TITLES[kind], control.save)}
      {!isAuthorised &&
        (checking ? <Notice>正在确认导出权限…</Notice> : action('重新检查导出权限', control.verify))}
      {isAuthorised && handle !== null && action('分享已保存文件', control.share)}
    </View>
  );
}

const styles = StyleSheet.create({ control: { gap: 8 } });
