/*
 * Shows a community's joining price and membership period within the settings form. Input fields
 * appear only when conditional saving is enabled and the editor isn't in preview; otherwise two
 * lines of text take their place. Each edit goes to `editAdmission` as a partial change, and the
 * new value comes back through `form`.
 */
import { Field, Notice, RadioGroup, SectionTitle, TextLine } from '../../ui/widgets';
import { feeText, periodText } from './settingsTexts';
import type { SettingsEditor, SettingsForm } from './useSettingsEditor';

/**
 * The keys are the radio values, and `onSelect` turns them into the `lifetime` flag.
 */
const PERIODS = { days: '指定有效天数', lifetime: '长期有效' };

interface AdmissionProps {
  form: SettingsForm;
  editor: SettingsEditor;
  /**
   * While this is false no field is offered, even outside preview, and a notice says why.
   */
  conditionalSaveEnabled: boolean;
}

export function AdmissionFields({ form, editor, conditionalSaveEnabled }: AdmissionProps) {
  // Preview shows the values being edited, marked as unsaved, while plain text outside preview
  // comes from `form.snapshot`. Mixing the two would pass off an unsaved price as the stored one.
  const { preview, editable, editAdmission } = editor;
  // The fields limit only the length of what is typed; the ranges are given as hints.
  const { price, days, lifetime } = form.admission;
  // `days` at 30 gives `30天（待保存）`. A lifetime period ignores the number.
  const typedPeriod = lifetime ? PERIODS.lifetime : `${days}天（待保存）`;
  return (
    <>
      <SectionTitle>入群价格与有效期</SectionTitle>
      {conditionalSaveEnabled && !preview ? (
        <>
          <TextLine kind="label">入群价格（元）</TextLine>
          <Field
            aria-label="入群价格（元）"
            placeholder="免费填0，最多两位小数"
            keyboardType="decimal-pad"
            maxLength={10}
            editable={editable}
            value={price}
            onChangeText={(text) => editAdmission({ price: text })}
          />
          <TextLine kind="hint">0至1000000元，实际加入仍以服务端报价为准。</TextLine>
          <RadioGroup
            name="入群有效期"
            labels={PERIODS}
            selected={lifetime ? 'lifetime' : 'days'}
            disabled={!editable}
            onSelect={(period) => editAdmission({ lifetime: period === 'lifetime' })}
          />
          {!lifetime && (
            <Field
              aria-label="入群有效期（天）"
              placeholder="1至3650的整数天数"
              keyboardType="number-pad"
              maxLength={4}
              editable={editable}
              value={days}
              onChangeText={(text) => editAdmission({ days: text })}
            />
          )}
          <Notice>仅修改入群设置，不收款、不退款，不更改收款主体；已有成员权益以服务端规则为准。</Notice>
        </>
      ) : (
        <>
          <TextLine>入群价格：{preview ? `${price}元（待保存）` : feeText(form.snapshot)}</TextLine>
          <TextLine>有效期：{preview ? typedPeriod : periodText(form.snapshot)}</TextLine>
          {!conditionalSaveEnabled && (
            <Notice>价格与有效期需服务端版本保护就绪后才能编辑，收款主体不变。</Notice>
          )}
        </>
      )}
    </>
  );
}
