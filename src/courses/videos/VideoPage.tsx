import type { ReactNode } from 'react';
import { type ModalProps, Text } from 'react-native';

import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Modal } from '../../ui/Modal';
import { AndroidShellInsetsContext, AndroidSubpageHeader } from '../../ui/pageChrome';
import type { ScreenProps } from '../../ui/Screen';
import { socialTypography } from '../../ui/tokens';
import { Screen } from '../../ui/widgets';

interface VideoPageProps extends ScreenProps, Pick<ModalProps, 'animationType'> {
  title: string;
  backLabel?: string;
  onBack: () => void;
}

/** A page that covers the course editor, and the shell's bar with it. */
export function VideoPage(props: VideoPageProps) {
  const { title, backLabel = '返回课程编辑', onBack, animationType, ...screen } = props;
  const header = <AndroidSubpageHeader title={title} backLabel={backLabel} onBack={onBack} />;
  return (
    <Modal aria-label={title} animationType={animationType} onRequestClose={onBack}>
      <AndroidShellInsetsContext value={false}>
        <Screen androidCompact stickyHeader={header} {...screen} />
      </AndroidShellInsetsContext>
    </Modal>
  );
}

export function VideoTitle({ children }: { children: ReactNode }) {
  return <Text style={useStyles().title}>{children}</Text>;
}

export function VideoDetail({ children }: { children: ReactNode }) {
  return <Text style={useStyles().detail}>{children}</Text>;
}

const useStyles = paletteStyles((palette) => ({
  title: { ...socialTypography.feedBody, fontWeight: '600', color: palette.text, marginTop: 8 },
  detail: { ...socialTypography.meta, color: palette.secondaryText, marginVertical: 4 },
}));
