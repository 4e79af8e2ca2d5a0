import { StyleSheet, View } from 'react-native';

import { androidDateTime } from '../../../core/dateTime';
import { mobileUserCopy } from '../../../core/messages/mobileErrorMessage';
import { serverMoney } from '../../../core/money';
import { AndroidSemanticText } from '../../../ui/pageChrome';
import { Pressable } from '../../../ui/Pressable';
import { Card } from '../../../ui/widgets';
import type { CorporateWithdrawal } from '../corporate/corporateWithdrawal';
import { Headline, Line } from '../cardParts';
import type { AndroidWithdrawalRecord } from '../records/earningsRecords';
import { androidWithdrawalStatus, androidWithdrawalTaxStatus } from '../records/withdrawalLabels';

export const money = (minor: number | null): string => mobileUserCopy(serverMoney(minor));

export function WithdrawalCard({ record }: { record: AndroidWithdrawalRecord }) {
  const { source, taxState, paidAt } = record;
  return (
    <Card>
      <Line faint>{`申请编号：${record.withdrawalNo}`}</Line>
      <Headline>{androidWithdrawalStatus(source, record.status)}</Headline>
      <Line>{`税前申请金额：${money(record.amountMinor)}`}</Line>
      <Line>{`预扣税额：${money(record.taxWithheldMinor)}`}</Line>
      {source === 'personal' && <Line>{`其他税费：${money(record.otherTaxesMinor)}`}</Line>}
      {source === 'legacy' && <Line>{`手续费：${money(record.feeMinor)}`}</Line>}
      <Line>{`净额：${money(record.netPayoutMinor)}`}</Line>
      {taxState !== null && <Line faint>{androidWithdrawalTaxStatus(taxState)}</Line>}
      {paidAt !== null && <Line faint>{`到账确认时间：${paidAt}`}</Line>}
    </Card>
  );
}

export function CorporateHistoryRecord({
  record,
  onOpen,
}: {
  record: CorporateWithdrawal;
  onOpen?: () => void;
}) {
  const { paidAt, reviewReason } = record;
  const card = (
    <Card style={styles.card}>
      <View style={styles.lines}>
        <Line faint>{`申请编号：${record.withdrawalNo}`}</Line>
        <Headline>{androidWithdrawalStatus('company', record.state)}</Headline>
        <Line>{`税前申请金额：${money(record.amountMinor)}`}</Line>
        <Line>{`预扣税额：${money(record.personalTaxMinor)}`}</Line>
        <Line>{`净额：${money(record.netPayoutMinor)}`}</Line>
        <Line>{`企业收款账户：${record.recipient.accountMasked}`}</Line>
        <Line faint>{`申请时间：${androidDateTime(record.createdAt)}`}</Line>
        {paidAt !== null && <Line faint>{`到账确认时间：${androidDateTime(paidAt)}`}</Line>}
        {reviewReason !== null && <Line>{`审核意见：${reviewReason}`}</Line>}
      </View>
      {onOpen && (
        <AndroidSemanticText aria-hidden style={styles.chevron}>
          ›
        </AndroidSemanticText>
      )}
    </Card>
  );
  if (!onOpen) return card;
  return (
    <Pressable
      role="button"
      aria-label="查看企业提现明细"
      accessibilityValue={{
        text: `${androidWithdrawalStatus('company', record.state)}，${money(record.amountMinor)}，${androidDateTime(record.createdAt)}`,
      }}
      onPress={onOpen}
    >
      {card}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  lines: { flex: 1, minWidth: 0 },
  chevron: { fontSize: 22 },
});
