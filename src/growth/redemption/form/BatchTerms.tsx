import { AndroidLocalDateTimeField } from '../../../ui/DateTimeField';
import { AndroidAuthoringField, AndroidSemanticText } from '../../../ui/pageChrome';
import { Button, Notice } from '../../../ui/widgets';
import type { RedemptionControls } from './RedemptionChoiceList';

/** The discount, number, validity and promoter of a new batch. */
export function BatchTerms({ state, editor, disabled, scopeKey }: RedemptionControls & { scopeKey: string }) {
  const { promoter, promoters } = state;
  const { edit, listPromoters } = editor;
  const light = { variant: 'light', disabled } as const;
  return (
    <>
      <AndroidAuthoringField
        label="优惠比例（%）"
        keyboardType="decimal-pad"
        editable={!disabled}
        value={state.discount}
        onChangeText={(discount) => edit({ discount })}
      />
      <Notice>100%为全额兑换权益，不是支付100%。优惠比例和授权以当前规则为准。</Notice>
      <AndroidAuthoringField
        label="生成数量（1–500）"
        keyboardType="number-pad"
        editable={!disabled}
        value={state.quantity}
        onChangeText={(quantity) => edit({ quantity })}
      />
      <AndroidLocalDateTimeField
        label="生效时间"
        scopeKey={scopeKey}
        disabled={disabled}
        value={state.validFrom}
        onChange={(validFrom) => edit({ validFrom })}
      />
      <AndroidLocalDateTimeField
        label="失效时间"
        scopeKey={scopeKey}
        disabled={disabled}
        value={state.validUntil}
        onChange={(validUntil) => edit({ validUntil })}
      />
      <AndroidSemanticText>{promoter ? `已选推广员：${promoter.title}` : '不绑定推广员'}</AndroidSemanticText>
      <Button title="选择可选推广员" {...light} onPress={() => listPromoters(1)} />
      {promoters?.items.map((choice) => (
        <Button
          key={choice.id}
          title={`推广员：${choice.title}`}
          {...light}
          onPress={() => edit({ promoter: choice })}
        />
      ))}
      {promoters?.hasMore && (
        <Button title="更多推广员" {...light} onPress={() => listPromoters(promoters.page + 1)} />
      )}
      <Button title="不绑定推广员" {...light} onPress={() => edit({ promoter: null })} />
    </>
  );
}
