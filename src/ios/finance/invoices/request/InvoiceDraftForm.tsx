import { View } from 'react-native';

import { useRecordStyles } from '../../../../ui/useRecordStyles';
import { Button, ButtonRow, Field, Notice } from '../../../../ui/widgets';
import type { InvoiceFields } from './invoiceFields';
import type { OrderInvoicePanel } from './useOrderInvoice';

interface InvoiceDraftFormProps {
  panel: OrderInvoicePanel;
  operationsEnabled: boolean;
  listIncomplete: boolean;
}

export function InvoiceDraftForm({ panel, operationsEnabled, listIncomplete }: InvoiceDraftFormProps) {
  const styles = useRecordStyles();
  const { fields, pending } = panel.draft;
  const locked = panel.busy || pending !== null;
  const readOnly = locked || !panel.draftLoaded;
  const isSpecial = fields.invoiceKind === 'special';
  const isConfirmed = panel.step === 'confirmed';

  const kind = (title: string, changes: Partial<InvoiceFields>) => (
    <Button
      title={title}
      variant={fields.invoiceKind === changes.invoiceKind ? 'gold' : 'light'}
      disabled={locked}
      onPress={() => panel.edit(changes)}
    />
  );
  const field = (name: Exclude<keyof InvoiceFields, 'invoiceKind' | 'titleType'>, label: string) => (
    <Field
      aria-label={label}
      placeholder={label}
      autoCapitalize="none"
      readOnly={readOnly}
      value={fields[name]}
      onChangeText={(text) => panel.edit({ [name]: text })}
    />
  );

  return (
    <>
      {!operationsEnabled && <Notice>本版可填写并保存发票草稿，实际开票申请尚未开放。</Notice>}
      {listIncomplete && <Notice>已有发票记录尚未完整读取，暂不提交新申请。</Notice>}
      {pending && <Notice>原申请结果尚待确认，不会重复提交；请刷新本订单发票记录。</Notice>}
      <View style={styles.buttonAbove}>
        <ButtonRow>
          {kind('普通发票', { invoiceKind: 'ordinary' })}
          {kind('增值税专用发票', { invoiceKind: 'special', titleType: 'organization' })}
        </ButtonRow>
        <ButtonRow>
          <Button
            title="个人抬头"
            disabled={locked || isSpecial}
            onPress={() => panel.edit({ titleType: 'individual' })}
          />
          <Button
            title="单位抬头"
            disabled={locked}
            onPress={() => panel.edit({ titleType: 'organization' })}
          />
        </ButtonRow>
      </View>
      {field('purchaserName', '发票抬头')}
      {fields.titleType === 'organization' && field('purchaserTaxNo', '纳税人识别号')}
      {isSpecial && field('purchaserAddressPhone', '注册地址及电话')}
      {isSpecial && field('purchaserBankAccount', '开户行及账号')}
      {field('deliveryEmail', '接收邮箱（可选）')}
      <Notice>
        专票须单位申请并由销售方具备相应能力；实际开票金额扣除退款后由平台核定，页面不以可退款余额代替开票额度。
      </Notice>
      <Button title="保存发票草稿" variant="light" disabled={readOnly} onPress={panel.save} />
      <Button title="核对发票申请资料" disabled={locked || !panel.ready} onPress={panel.prepare} />
      {panel.step !== 'editing' && (
        <>
          <Button
            title={isConfirmed ? '已确认发票抬头及接收资料' : '确认发票抬头及接收资料'}
            variant={isConfirmed ? 'gold' : 'light'}
            onPress={panel.toggleConfirmed}
          />
          <Button
            title="确认申请发票"
            disabled={!operationsEnabled || locked || !isConfirmed}
            onPress={panel.submit}
          />
        </>
      )}
    </>
  );
}
