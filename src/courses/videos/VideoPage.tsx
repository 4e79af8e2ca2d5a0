import type { ReactNode } from 'react';
import { type ModalProps, Text, View } from 'react-native';

import { SceneLayer } from '../../navigation/SceneLayer';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Modal } from '../../ui/Modal';
import { AndroidShellInsetsContext, AndroidSubpageHeader } from '../../ui/pageChrome';
import type { ScreenProps } from '../../ui/Screen';
import { socialTypography } from '../../ui/tokens';
import { Screen } from '../../ui/widgets';

interface PageProps extends ScreenProps {
  title: string;
  backLabel?: string;
  onBack: () => void;
}

interface VideoPageProps extends PageProps, Pick<ModalProps, 'animationType'> {
  /** Shown in place of this page, which keeps its state and its place meanwhile. */
  inner?: PageProps;
}

/** A page that covers the course editor, and the shell's bar with it. */
export function VideoPage({ animationType, inner, ...page }: VideoPageProps) {
  const { title, onBack } = inner ?? page;
  return (
    <Modal aria-label={title} animationType={animationType} onRequestClose={onBack}>
      <AndroidShellInsetsContext value={false}>
        <View style={useStyles().layers}>
          <Page {...page} visible={!inner} />
          {inner && <Page {...inner} visible />}
        </View>
      </AndroidShellInsetsContext>
    </Modal>
  );
}

function Page(props: PageProps & { visible: boolean }) {
  const { title, backLabel = '返回课程编辑', onBack, visible, ...screen } = props;
  const header = <AndroidSubpageHeader title={title} backLabel={backLabel} onBack={onBack} />;
  return (
    <SceneLayer visible={visible}>
      <Screen androidCompact stickyHeader={header} {...screen} />
    </SceneLayer>
  );
}

export function VideoTitle({ children }: { children: ReactNode }) {
  return <Text style={useStyles().title}>{children}</Text>;
}

export function VideoDetail({ children }: { children: ReactNode }) {
  return <Text style={useStyles().detail}>{children}</Text>;
}

const useStyles = paletteStyles((palette) => ({
  layers: { flex: 1 },
  title: { ...socialTypography.feedBody, fontWeight: '600', color: palette.text, marginTop: 8 },
  detail: { ...socialTypography.meta, color: palette.secondaryText, marginVertical: 4 },
}));
