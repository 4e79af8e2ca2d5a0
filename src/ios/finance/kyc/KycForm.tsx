/*
 * Draws the fields, consents and materials of an identity application from the state it is given.
 * It keeps no state of its own: typing and ticking go to the page's `edit`, while a change of type
 * or of the identity-only choice goes to `switchTo`, which also discards materials. Which fields
 * and materials appear depends on the type, the profile and that choice. Everything is locked
 * while the page is busy.
 */
import { Fragment } from 'react';
import { StyleSheet, Text } from 'react-native';

import { isKeyOf } from '../../../core/json';
import { Checkbox, Field, Notice, SectionTitle } from '../../../ui/widgets';
import type { FieldProps } from '../../../ui/widgets/Field';
import { useTextStyles } from '../../useTextStyles';
import { StepButton } from '../../pageParts';
import type { KycApplication, KycSwitches } from './createKycApplication';
import { kycMaterialLabels, offeredKycMaterials, requiredKycMaterials } from './kycFields';
import { hasPayoutAccount, kycTypeLabels, wasVerified } from './kycProfile';
import type { KycState } from './kycState';

/**
 * `busy` is not part of `KycState` and has to be supplied beside it.
 */
interface KycFormProps extends KycSwitches {
  state: KycState & { busy: boolean };
  page: KycApplication;
}

/**
 * Limits `field` to entries of the form that hold text, so its value can go straight into an
 * input.
 */
type TextName = 'legalName' | 'identityReference' | 'payoutAccount' | 'changeReason';

const NAME: FieldProps = { maxLength: 200, autoCorrect: false };
/**
 * Hides the characters and turns off content hints and automatic capitals, which could alter an
 * identity or account number. The length limit of 200 comes from `NAME`.
 */
const SECRET: FieldProps = {
  ...NAME,
  secureTextEntry: true,
  textContentType: 'none',
  autoCapitalize: 'none',
};
/**
 * The limit matches the upper bound in the label, 1000 characters. The lower bound of 10 is not
 * enforced by the input itself.
 */
const REASON: FieldProps = { maxLength: 1000, multiline: true };

export function KycForm({ state, page, protocolEnabled, materialUploadsEnabled }: KycFormProps) {
  const text = useTextStyles();
  const { fields, profile, selected, uploads, busy } = state;
  // An approved profile alone is not enough; the member must also have asked for a change. This
  // decides the headings and hides the identity-only choice.
  const isChangeForm = profile?.status === 'approved' && state.changeRequested;
  const subject = isChangeForm ? '实名资料变更' : '实名认证';

  // A plain function rather than a component: a component defined inside the render would be a new
  // type each time, and React would remount the input and lose its focus. The spoken label stays
  // the same when the visible one changes with the type.
  const field = (name: TextName, label: string, spokenLabel: string, settings: FieldProps) => (
    <>
      <Text style={[text.body, styles.label]}>{label}</Text>
      <Field
        {...settings}
        aria-label={spokenLabel}
        autoComplete="off"
        editable={!busy}
        value={fields[name]}
        onChangeText={(typed) => page.edit({ [name]: typed })}
      />
    </>
  );
  // The box reports its new value and the caller picks the method, because some ticks are simple
  // edits and the identity-only one resets the materials.
  const tick = (label: string, checked: boolean, onChange: (checked: boolean) => void) => (
    <Checkbox {...{ label, checked, onChange }} mark="box" disabled={busy} />
  );

  return (
    <>
      <SectionTitle>{isChangeForm ? '准备变更资料' : '准备实名资料'}</SectionTitle>
      {Object.entries(kycTypeLabels).map(([type, label]) => (
        <StepButton
          key={type}
          title={`认证类型：${label}`}
          variant={type === fields.type ? 'gold' : 'light'}
          disabled={busy || type === fields.type}
          onPress={() => (isKeyOf(kycTypeLabels, type) ? page.switchTo({ type }) : undefined)}
        />
      ))}
      {!isChangeForm &&
        !hasPayoutAccount(profile) &&
        tick('仅实名认证，暂不绑定收款账户', fields.identityOnly, (identityOnly) =>
          page.switchTo({ identityOnly }),
        )}
      {field('legalName', '姓名或主体全称', '实名姓名或主体全称', NAME)}
      {field(
        'identityReference',
        fields.type === 'personal' ? '身份证号' : '主体登记编号',
        '实名证件编号',
        SECRET,
      )}
      {!fields.identityOnly &&
        field(
          'payoutAccount',
          fields.type === 'company' ? '同名对公银行账户' : '同名收款账户',
          '实名收款账户',
          SECRET,
        )}
      {wasVerified(profile) && (
        <>
          {field('changeReason', '变更原因（10至1000字）', '实名资料变更原因', REASON)}
          {tick('确认变更审核期间暂停提现与结算账户换绑', fields.changeConfirmed, (changeConfirmed) =>
            page.edit({ changeConfirmed }),
          )}
        </>
      )}
      {tick(
        '我确认资料真实有效，并同意实名认证、结算、税务和风险管理规则',
        fields.agreementAccepted,
        (agreementAccepted) => page.edit({ agreementAccepted }),
      )}
      <Notice>请本人阅读规则后确认，最终认证结果以平台审核为准。</Notice>
      {offeredKycMaterials(fields).map((kind) => {
        const label = kycMaterialLabels[kind];
        // True only for a picked file that has not been sent and whose earlier sending is not in
        // doubt. A kind listed in `uncertain` therefore cannot be sent, even after another file is
        // picked for it.
        const isWaiting = selected[kind] && !uploads[kind] && !state.uncertain.includes(kind);
        // Used only when there is no upload, so a sent material shows its own text instead of this
        // one.
        const unsent = selected[kind] ? '已选本机材料，尚未传送' : '未选择本次材料';
        return (
          <Fragment key={kind}>
            <SectionTitle>
              {label + (requiredKycMaterials(fields).includes(kind) ? '（必选）' : '（选填）')}
            </SectionTitle>
            <Text style={text.footnote}>{uploads[kind] ? '材料已传送，待安全检测与审核' : unsent}</Text>
            <StepButton title={`选择${label}`} disabled={busy} onPress={() => page.choose(kind)} />
            <StepButton
              title={`传送${label}`}
              variant="dark"
              disabled={busy || !isWaiting || !fields.agreementAccepted || !materialUploadsEnabled}
              onPress={() => page.upload(kind)}
            />
          </Fragment>
        );
      })}
      {!materialUploadsEnabled && <Notice>本版暂未开放材料传送，可先选择本机材料并核对准备资料。</Notice>}
      <StepButton title="核对实名准备资料" variant="dark" disabled={busy} onPress={page.check} />
      <StepButton
        title={protocolEnabled ? `确认提交${subject}` : `提交${subject}（暂未开放）`}
        variant="dark"
        disabled={busy || !state.readyToken}
        onPress={page.submit}
      />
    </>
  );
}

const styles = StyleSheet.create({ label: { marginTop: 8, marginBottom: 6 } });
