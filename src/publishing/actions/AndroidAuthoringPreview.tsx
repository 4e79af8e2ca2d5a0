import { type ReactNode, useState } from 'react';
import { ScrollView, Text, View } from 'react-native';

import { useScoped } from '../../core/currentness/useScoped';
import { AndroidAppearanceBackdrop } from '../../ui/appearance/AndroidAppearanceBackdrop';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Modal } from '../../ui/Modal';
import { AndroidEditorButton } from '../../ui/pageChrome';
import { SafeArea } from '../../ui/SafeArea';
import type { PublishKind } from '../drafts/localPublishDraft';
import { AndroidPublishPreviewImage, type PreviewImage } from './AndroidPublishPreviewImage';

export const KIND_LABELS = { post: '图文', activity: '活动', course: '课程' } as const;

export interface AndroidAuthoringPreviewProps {
  kind: PublishKind;
  title: string;
  body: string;
  details?: readonly { label: string; value: string }[];
  images?: readonly PreviewImage[];
  /** Another one closes the preview. */
  scopeKey: string;
  disabled?: boolean;
  children?: ReactNode;
}

/** A button that shows a form's input as it will read. Nothing leaves the phone. */
export function AndroidAuthoringPreview(props: AndroidAuthoringPreviewProps) {
  const stay = useScoped([props.scopeKey], () => ({}));
  const [openedIn, setOpenedIn] = useState<object | null>(null);
  const close = () => setOpenedIn(null);
  return (
    <>
      <AndroidEditorButton
        narrow
        title={`预览${KIND_LABELS[props.kind]}`}
        variant="light"
        disabled={props.disabled}
        onPress={() => setOpenedIn(stay)}
      />
      {openedIn === stay && (
        <Modal animationType="slide" aria-label={`${KIND_LABELS[props.kind]}预览`} onRequestClose={close}>
          <PreviewPage {...props} onClose={close} />
        </Modal>
      )}
    </>
  );
}

function PreviewPage(props: AndroidAuthoringPreviewProps & { onClose: () => void }) {
  const { kind, title, body, details = [], images = [], children, onClose } = props;
  const styles = useStyles();
  return (
    <SafeArea style={styles.page}>
      <AndroidAppearanceBackdrop />
      <View style={styles.head}>
        <Text role="heading" style={styles.heading}>{`${KIND_LABELS[kind]}预览`}</Text>
        <AndroidEditorButton title="返回编辑" variant="light" onPress={onClose} />
      </View>
      <ScrollView keyboardShouldPersistTaps="handled" tabIndex={0} contentContainerStyle={styles.content}>
        <Text style={styles.quiet}>仅本机预览，不会发布、扣款或改变学习记录。</Text>
        <Text style={styles.title}>{title.trim() || '待填写标题'}</Text>
        <Text selectable style={styles.body}>
          {body || '待填写正文或介绍'}
        </Text>
        {details.map(({ label, value }, index) => (
          <Text key={index} style={styles.quiet}>{`${label}：${value || '待填写'}`}</Text>
        ))}
        {images.map(({ uri, fileName }) => (
          <AndroidPublishPreviewImage key={uri} uri={uri} fileName={fileName} />
        ))}
        {children}
      </ScrollView>
    </SafeArea>
  );
}

const useStyles = paletteStyles((palette) => ({
  page: { flex: 1, backgroundColor: palette.surface },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 16, paddingVertical: 8 },
  heading: { flex: 1, fontSize: 20, fontWeight: '700', color: palette.text },
  content: { gap: 12, paddingHorizontal: 16, paddingBottom: 112 },
  title: { fontSize: 22, fontWeight: '700', color: palette.text },
  body: { fontSize: 16, lineHeight: 25, color: palette.text },
  quiet: { fontSize: 14, lineHeight: 21, color: palette.secondaryText },
}));
