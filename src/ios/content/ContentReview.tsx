import { StyleSheet, Text } from 'react-native';

import { shortDateTime } from '../../core/dateTime';
import { useIOSDesign } from '../../ui/ios/design';
import { Modal } from '../../ui/Modal';
import { AndroidShellInsetsContext } from '../../ui/pageChrome';
import { Button, Card, Header, Notice, Screen } from '../../ui/widgets';
import { useTextStyles } from '../useTextStyles';
import { IOSContentManagementActions } from './IOSContentManagementActions';
import { type ManagedContentRow, managedContentStatus } from './managedContentRows';
import type { IOSContentManagementActionsProps } from './useContentActions';

interface ContentReviewProps {
  title: string;
  row: ManagedContentRow;
  actions: IOSContentManagementActionsProps | null;
  onClose: () => void;
}

export function ContentReview({ title, row, actions, onClose }: ContentReviewProps) {
  const text = useTextStyles();
  const { reduceMotion } = useIOSDesign();
  return (
    <Modal aria-label={title} animationType={reduceMotion ? 'none' : 'slide'} onRequestClose={onClose}>
      <AndroidShellInsetsContext.Provider value={false}>
        <Screen>
          <Header
            eyebrow="内容审阅"
            title={title}
            action={<Button title="返回内容列表" variant="light" onPress={onClose} />}
          />
          <Card style={styles.lines}>
            <Text style={text.headline}>{row.title}</Text>
            <Text style={text.footnote}>{`${row.author} · ${managedContentStatus(row.status)}`}</Text>
            <Text style={text.footnote}>{shortDateTime(row.createdAt)}</Text>
            {row.paid && <Notice>该图文包含付费内容；此页只显示公开预览，不展示付费正文或附件地址。</Notice>}
            <Text selectable style={text.body}>
              {row.body || '暂无正文'}
            </Text>
          </Card>
          {actions && <IOSContentManagementActions {...actions} />}
        </Screen>
      </AndroidShellInsetsContext.Provider>
    </Modal>
  );
}

const styles = StyleSheet.create({ lines: { gap: 6 } });
