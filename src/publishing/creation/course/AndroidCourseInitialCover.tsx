import { useEffect, useState } from 'react';
import { Image, Text, View } from 'react-native';

import { useAndroidClientLease } from '../../../core/currentness/useAndroidClientLease';
import { androidCourseAssetRecoveryEnabled } from '../../../courses/media/courseUploadPorts';
import {
  AndroidCourseAssetUploader,
  type CourseUploaderState,
} from '../../../courses/media/upload/AndroidCourseAssetUploader';
import { useLatest } from '../../../navigation/useLatest';
import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { paletteStyles } from '../../../ui/appearance/paletteStyles';
import { socialTypography } from '../../../ui/tokens';
import { Button, Notice } from '../../../ui/widgets';
import { initialCoverSlot } from '../journal/openAuthoringCreation';

export interface CoverState {
  busy: boolean;
  /** The form must not be submitted. */
  blocked: boolean;
  /** The form's cover, once the server has passed it. */
  reference: string | null;
}

interface CoverProps {
  accountId: string;
  token: string;
  communityId: string;
  value: string;
  disabled?: boolean;
  /** The course that was created with this cover. */
  associationCourseId?: string;
  onChange: (reference: string) => void;
  onStateChange: (state: CoverState) => void;
}

const UNLOADED: CourseUploaderState = {
  loaded: false,
  busy: false,
  hasPending: false,
  isRejected: false,
  reference: null,
};

export function AndroidCourseInitialCover(props: CoverProps) {
  const identity = [props.accountId, props.token, props.communityId].join(':');
  return (
    <OpaqueRenderScope identity={identity}>
      <Chooser {...props} identity={identity} />
    </OpaqueRenderScope>
  );
}

function Chooser(props: CoverProps & { identity: string }) {
  const { value, disabled = false, onChange } = props;
  const styles = useStyles();
  const lease = useAndroidClientLease(props.identity);
  const [upload, setUpload] = useState(UNLOADED);
  const { loaded, busy } = upload;
  // No cover comes of a rejected upload, and a course needs none.
  const isExpected = upload.hasPending && !upload.isRejected;
  const reference = value !== '' && value === upload.reference ? value : null;
  const isUnverified = value !== '' && !reference;
  const isUnsettled = !loaded || busy || (isExpected && !upload.reference);
  const blocked = isUnverified || (androidCourseAssetRecoveryEnabled && isUnsettled);

  const report = useLatest(props.onStateChange);
  useEffect(() => report.current({ busy, blocked, reference }), [report, busy, blocked, reference]);

  // A press on the form's submit may come before the next render.
  function onBusy(isBusy: boolean): void {
    if (!lease.isCurrent()) return;
    setUpload((known) => ({ ...known, busy: isBusy }));
    report.current({ busy: isBusy, blocked: isBusy || blocked, reference: isBusy ? null : reference });
  }

  return (
    <View style={styles.chooser}>
      <Text style={styles.title}>课程封面</Text>
      <Text style={styles.help}>选择 JPG、PNG 或 WebP 图片，最大 10MB；通过安全检查后才会随课程保存。</Text>
      {androidCourseAssetRecoveryEnabled ? (
        <AndroidCourseAssetUploader
          context={initialCoverSlot(props)}
          disabled={disabled}
          associationCourseId={props.associationCourseId}
          onBusy={onBusy}
          onStateChange={setUpload}
          onReferenceReady={(ready) => lease.isCurrent() && !disabled && onChange(ready)}
        />
      ) : (
        <Notice>封面上传暂未开放，可先保存不含封面的课程概览。已有封面留在原草稿，未验证前不会提交。</Notice>
      )}
      {reference && (
        <Image
          accessibilityLabel="已通过安全检查的课程封面"
          source={{ uri: reference }}
          resizeMode="contain"
          style={styles.cover}
        />
      )}
      {isUnverified && (
        <Notice>原草稿封面尚未验证，请查询原上传任务或明确选择暂不使用；原草稿不会自动删除。</Notice>
      )}
      {value !== '' && !isExpected && !busy && !disabled && (
        <Button title="暂不使用原封面" variant="light" onPress={() => onChange('')} />
      )}
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  chooser: { gap: 8, marginVertical: 12 },
  title: { ...socialTypography.label, color: palette.text },
  help: { ...socialTypography.meta, color: palette.secondaryText },
  cover: { width: '100%', height: 160 },
}));
