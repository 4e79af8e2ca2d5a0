import { useState, useSyncExternalStore } from 'react';
import { Image, ScrollView, StyleSheet, Text, View } from 'react-native';

import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { colourScheme } from '../../platform/colourScheme';
import { Modal } from '../../ui/Modal';
import { Pressable } from '../../ui/Pressable';
import { SafeArea } from '../../ui/SafeArea';
import { resolveSocialColors, socialTokens, socialTypography } from '../../ui/tokens';
import { useDisplayUri } from '../../ui/useDisplayUri';

interface PreviewImage {
  uri: string;
  fileName: string;
}

export interface PostDraftPreviewProps {
  title: string;
  body: string;
  images: readonly PreviewImage[];
  /** The sheet closes when this changes. */
  scopeKey: string;
  disabled?: boolean;
}

/** A button that shows the author an unsaved post. Its sheet has the colours of the phone's own scheme. */
export function PostDraftPreview({ scopeKey, ...post }: PostDraftPreviewProps) {
  return (
    <OpaqueRenderScope identity={scopeKey}>
      <Preview {...post} />
    </OpaqueRenderScope>
  );
}

const followScheme = (listener: () => void) => colourScheme.onChange(listener);

function Preview({ title, body, images, disabled = false }: Omit<PostDraftPreviewProps, 'scopeKey'>) {
  const [isOpen, setOpen] = useState(false);
  const palette = resolveSocialColors(useSyncExternalStore(followScheme, () => colourScheme.current()));
  const ink = { color: palette.text };
  const close = () => setOpen(false);
  return (
    <>
      <Pressable
        role="button"
        aria-label="预览图文"
        disabled={disabled}
        onPress={() => setOpen(true)}
        style={[
          styles.button,
          styles.opener,
          { backgroundColor: palette.raised },
          disabled && styles.disabled,
        ]}
      >
        <Text style={[socialTypography.button, ink]}>预览</Text>
      </Pressable>
      {isOpen && (
        <Modal
          animationType="slide"
          presentationStyle="pageSheet"
          aria-label="图文预览"
          onRequestClose={close}
        >
          <SafeArea style={[styles.sheet, { backgroundColor: palette.background }]}>
            <View style={[styles.bar, { borderBottomColor: palette.separator }]}>
              <Text role="heading" style={[socialTypography.navigationTitle, ink]}>
                图文预览
              </Text>
              <Pressable role="button" aria-label="返回编辑" onPress={close} style={styles.button}>
                <Text style={[socialTypography.button, { color: palette.accent }]}>返回编辑</Text>
              </Pressable>
            </View>
            <ScrollView
              keyboardShouldPersistTaps="handled"
              tabIndex={0}
              contentContainerStyle={styles.content}
            >
              <Text style={[socialTypography.meta, { color: palette.secondaryText }]}>
                仅本人预览，尚未发布
              </Text>
              <Text style={[socialTypography.pageTitle, ink]}>{title.trim() || '未填写标题'}</Text>
              <Text selectable style={[socialTypography.feedBody, ink]}>
                {body || '未填写正文'}
              </Text>
              {images.map((image) => (
                <Picture key={image.uri} {...image} />
              ))}
            </ScrollView>
          </SafeArea>
        </Modal>
      )}
    </>
  );
}

function Picture({ uri, fileName }: PreviewImage) {
  const shown = useDisplayUri(uri);
  return (
    shown && (
      <Image source={{ uri: shown }} aria-label={fileName} resizeMode="contain" style={styles.picture} />
    )
  );
}

const { spacing, radius, touchTarget } = socialTokens;

const styles = StyleSheet.create({
  button: { minHeight: touchTarget.android, alignItems: 'center', justifyContent: 'center' },
  opener: { marginTop: 10, borderRadius: radius.control },
  disabled: { opacity: 0.45 },
  sheet: { flex: 1 },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: spacing.gutter,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  content: { gap: spacing.md, padding: spacing.gutter },
  picture: { width: '100%', aspectRatio: 1.5 },
});
