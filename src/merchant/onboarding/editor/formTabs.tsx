import { AndroidEditorButton } from '../../../ui/pageChrome';
import { ButtonRow, Notice, TextLine } from '../../../ui/widgets';
import {
  businessScopeLabels,
  businessScopes,
  merchantApplicationFields,
  merchantProfileFields,
  merchantSceneLabels,
  merchantScenes,
  merchantSubjectLabels,
  merchantSubjects,
} from '../application/merchantFields';
import { merchantSecureFields } from '../application/merchantSecureFields';
import { Choices, chosenTitle, DraftSwitch, Fields, type FormProps } from './formControls';
import { useDraftValue } from './useDraftValue';

export function ProfileTab({ writesOn, ...form }: FormProps & { writesOn: boolean }) {
  const { editor, busy } = form;
  const subject = useDraftValue(editor, ({ subjectType }) => subjectType);
  return (
    <>
      <TextLine kind="label">主体类型（必须与实名认证一致）</TextLine>
      <Choices
        values={merchantSubjects}
        labels={merchantSubjectLabels}
        selected={subject}
        disabled={busy}
        onSelect={(subjectType) =>
          editor.edit({
            subjectType,
            accountType: subjectType === 'sole_proprietor' ? 'operator' : 'corporate',
          })
        }
      />
      <Fields {...form} section="profile" fields={merchantProfileFields} />
      <DraftSwitch
        editor={editor}
        name="agreementAccepted"
        title="本人已阅读并同意商户入网及结算协议"
        disabled={!writesOn || busy}
      />
      <Notice>当前协议版本需在正式开放前由平台核验；不会默认勾选或代替本人确认。</Notice>
    </>
  );
}

export function BusinessTab(form: FormProps) {
  const { editor, busy } = form;
  const scenes = useDraftValue(editor, (draft) => draft.scenes);
  const scope = useDraftValue(editor, (draft) => draft.businessScope);
  return (
    <>
      <Fields {...form} section="application" fields={merchantApplicationFields} />
      <TextLine kind="label">实际经营场景</TextLine>
      <ButtonRow>
        {merchantScenes.map((scene) => {
          const isChosen = scenes.includes(scene);
          return (
            <AndroidEditorButton
              key={scene}
              title={chosenTitle(merchantSceneLabels[scene], isChosen)}
              variant={isChosen ? 'gold' : 'light'}
              disabled={busy}
              onPress={() =>
                editor.edit({
                  scenes: isChosen ? scenes.filter((other) => other !== scene) : [...scenes, scene],
                })
              }
            />
          );
        })}
      </ButtonRow>
      <Choices
        values={businessScopes}
        labels={businessScopeLabels}
        selected={scope}
        disabled={busy}
        onSelect={(businessScope) => editor.edit({ businessScope })}
      />
    </>
  );
}

export function SecureTab({ group, ...form }: FormProps & { group: string }) {
  return (
    <>
      <DraftSwitch
        editor={form.editor}
        name="replaceSecure"
        title="重新填写完整安全资料（不读取原证件）"
        titleWhenOn="已启用完整安全资料替换"
        disabled={form.busy}
      />
      <Fields
        {...form}
        section="secure"
        fields={merchantSecureFields.filter((field) => field.group === group)}
      />
    </>
  );
}
