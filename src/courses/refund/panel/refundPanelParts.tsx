import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { paletteStyles } from '../../../ui/appearance/paletteStyles';
import { socialTypography } from '../../../ui/tokens';
import { Button, ButtonRow } from '../../../ui/widgets';
import type { HistoryPage } from '../historyPage';
import type { CourseRefundRequest } from '../refundRequest';
import type { RefundPanel } from './createRefundPanel';
import type { RefundPanelState } from './refundPanelState';

/** What each section of the refund panel is drawn from. */
export interface RefundSectionProps {
  state: RefundPanelState;
  panel: RefundPanel;
  /** The panel is focused and the app is in front. */
  isLive: boolean;
  maySubmit: boolean;
}

export function Section({ children }: { children: ReactNode }) {
  return <View style={useRefundStyles().section}>{children}</View>;
}

export function Line({ children, strong = false }: { children: string; strong?: boolean }) {
  const styles = useRefundStyles();
  return <Text style={strong ? styles.strong : styles.line}>{children}</Text>;
}

export function DecisionReason({ request }: { request: CourseRefundRequest | null }) {
  return request?.decisionReason ? <Line>{`处理原因：${request.decisionReason}`}</Line> : null;
}

export const pagePlace = ({ page, pageCount }: HistoryPage<unknown>) => `第${page}页，共${pageCount}页`;

interface HistoryPagerProps {
  /** What the list holds, as its buttons name it. */
  name: string;
  list: HistoryPage<unknown>;
  disabled: boolean;
  onPage: (page: number) => void;
}

export function HistoryPager({ name, list: { page, pageCount }, disabled, onPage }: HistoryPagerProps) {
  const turn = (title: string, to: number) => (
    <Button title={title + name} variant="light" disabled={disabled} onPress={() => onPage(to)} />
  );
  return (
    <ButtonRow>
      {page > 1 && turn('上一页', page - 1)}
      {page < pageCount && turn('下一页', page + 1)}
    </ButtonRow>
  );
}

export const useRefundStyles = paletteStyles((palette) => ({
  title: { ...socialTypography.sectionTitle, marginBottom: 8, color: palette.text },
  section: {
    marginTop: 12,
    paddingTop: 12,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: palette.separator,
  },
  strong: { ...socialTypography.author, marginVertical: 4, color: palette.text },
  line: { ...socialTypography.meta, marginTop: 8, marginBottom: 4, color: palette.secondaryText },
}));
