import { Fragment } from 'react';

import { isConfirmed } from '../../../core/isConfirmed';
import { Card, Field, Notice, SectionTitle, TextLine } from '../../../ui/widgets';
import { StepButton } from '../../pageParts';
import type { OnboardingPage } from './createOnboardingPage';
import type { MerchantDraft } from './merchantDraft';
import { merchantFields, merchantSubjectNames, type MerchantSubjectType, subjectType } from './merchantForm';

const SCOPES = [
  ['community_services', '经营范围：社群线下服务'],
  ['digital_content', '经营范围：数字内容'],
] as const;

interface BaseFormProps {
  page: OnboardingPage;
  draft: MerchantDraft;
  /** The types that the verification covers. Without any, all are offered. */
  choices: MerchantSubjectType[];
  disabled: boolean;
  /** What the last press of its buttons has achieved. */
  answer: string | null;
}

const marked = (title: string, isChosen: boolean) => (isChosen ? `${title} · 已选` : title);

export function BaseFormCard({ page, draft: { form, material }, choices, disabled, answer }: BaseFormProps) {
  const offered =
    choices.length > 0
      ? choices
      : Object.keys(merchantSubjectNames).flatMap((key) => subjectType.read(key) ?? []);
  const isCorporate = form.settlementAccountType === 'corporate';

  async function clear(): Promise<void> {
    const yes = { text: '清除本机资料', style: 'destructive' } as const;
    if (await isConfirmed('清除本机准备资料？', '仅清除本机草稿，不撤销平台或微信已有申请。', yes, '保留')) {
      await page.clear();
    }
  }

  return (
    <Card>
      <SectionTitle>仅保存在本机的准备资料</SectionTitle>
      {offered.map((type) => (
        <StepButton
          key={type}
          title={marked(merchantSubjectNames[type], form.subjectType === type)}
          disabled={disabled}
          onPress={() =>
            page.edit({
              subjectType: type,
              ...(type !== 'sole_proprietor' && { settlementAccountType: 'corporate' }),
            })
          }
        />
      ))}
      {SCOPES.map(([businessScope, title]) => (
        <StepButton
          key={businessScope}
          title={marked(title, form.businessScope === businessScope)}
          disabled={disabled}
          onPress={() => page.edit({ businessScope })}
        />
      ))}
      {merchantFields.map(({ key, label, maxLength }) => (
        <Fragment key={key}>
          <TextLine kind="label">{label}</TextLine>
          <Field
            aria-label={label}
            value={form[key]}
            maxLength={maxLength}
            editable={!disabled}
            onChangeText={(text) => page.edit({ [key]: text })}
          />
        </Fragment>
      ))}
      <StepButton
        title={`结算账户：${isCorporate ? '单位对公' : '经营者本人'}`}
        disabled={disabled || form.subjectType !== 'sole_proprietor'}
        onPress={() => page.edit({ settlementAccountType: isCorporate ? 'operator' : 'corporate' })}
      />
      <StepButton title="检查本机基础资料" variant="dark" disabled={disabled} onPress={() => page.check()} />
      <StepButton title="保留本机准备资料" variant="dark" disabled={disabled} onPress={page.saveLocal} />
      <StepButton
        title="清除本机准备资料"
        variant="danger"
        disabled={disabled || material?.pending}
        onPress={clear}
      />
      {answer !== null && <Notice danger={page.getSnapshot().failed}>{answer}</Notice>}
    </Card>
  );
}
