/*
 * Shows the scanner sheet: a notice, the live camera or the preview of a verified ticket, and the
 * buttons that fit the moment. useTicketScan owns the state and the requests, and the views follow
 * from it. A scan leads only to a preview; the check-in starts when the confirm button hands that
 * preview back.
 */
import { StyleSheet, Text, View } from 'react-native';

import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { QrCamera } from '../../../platform/qrCamera';
import { Button, Card, Notice } from '../../../ui/widgets';
import { PageSheet } from '../../PageSheet';
import { useTextStyles } from '../../useTextStyles';
import { type TicketScanProps, useTicketScan } from './useTicketScan';

export interface IOSActivityCheckinScannerProps extends TicketScanProps {
  onClose: () => void;
}

/**
 * The hook names neither context nor activityId in its own dependency lists, so a change of either
 * is left to the identity of this scope.
 */
export function IOSActivityCheckinScanner(props: IOSActivityCheckinScannerProps) {
  return (
    <OpaqueRenderScope identity={JSON.stringify([props.context, props.activityId])}>
      <Scanner {...props} />
    </OpaqueRenderScope>
  );
}

function Scanner(props: IOSActivityCheckinScannerProps) {
  const text = useTextStyles();
  const scan = useTicketScan(props);
  // Once dispatched is true, confirming is disabled and the camera button is gone, so an unknown
  // outcome can't be answered with a second attempt. The way back stays open.
  const { camera, preview, busy, dispatched } = scan;

  function close(): void {
    // Comes before onClose so that the camera is already dropped when the parent reacts; a frame
    // that still arrives is ignored.
    scan.halt();
    props.onClose();
  }

  return (
    <PageSheet title="扫码签到" onClose={close}>
      <Notice>{scan.message || '仅识别当前活动票券；核对报名人与票种后，仍需您确认签到。'}</Notice>
      {camera && (
        <View style={styles.camera}>
          <QrCamera {...camera} />
        </View>
      )}
      {preview && (
        <Card>
          <Text style={text.headline}>{preview.activity.title}</Text>
          <Text style={text.body}>票种：{preview.ticketName}</Text>
          <Text style={text.body}>报名人：{preview.registration.attendeeName}</Text>
          <Text style={text.footnote}>{preview.registration.attendeePhoneMasked}</Text>
          <Notice>尚未签到；预览在90秒后失效。确认后核销此票券，不会发起付款。</Notice>
          <Button
            title="确认此票券签到"
            disabled={busy || dispatched}
            onPress={() => void scan.confirm(preview)}
          />
        </Card>
      )}
      {!camera && !dispatched && (
        <Button
          title={preview ? '放弃预览，重新扫码' : '开启相机扫码'}
          disabled={busy || !scan.active}
          onPress={() => void scan.begin()}
        />
      )}
      {scan.settingsNeeded && <Button title="前往系统设置" variant="light" onPress={scan.openSettings} />}
      <Button title="返回报名列表与手工码" variant="light" onPress={close} />
    </PageSheet>
  );
}

const styles = StyleSheet.create({
  camera: { height: 320, marginVertical: 12, borderRadius: 16, overflow: 'hidden', backgroundColor: '#000' },
});
