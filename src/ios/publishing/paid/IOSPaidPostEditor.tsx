import { View } from 'react-native';

import { useOpaqueRenderKey } from '../../../navigation/useOpaqueRenderKey';
import { useIOSDesign } from '../../../ui/ios/design';
import { Field, Notice, SpacedButton } from '../../../ui/widgets';
import { IOSMarkdownEditor } from '../../markdown/IOSMarkdownEditor';
import { emptyIOSPaidPost, type IOSPaidPost } from './paidPostForm';

interface PaidEditorProps {
  value: IOSPaidPost;
  onChange: (form: IOSPaidPost) => void;
  disabled?: boolean;
  /** With another one, the body's undo history begins anew. */
  scopeKey?: string;
  allowToggle?: boolean;
}

const BODY_LABEL = '付费正文，仅解锁后可见';

export function IOSPaidPostEditor(props: PaidEditorProps) {
  const { value, onChange, disabled = false, scopeKey = 'paid-editor', allowToggle = true } = props;
  const hasDesign = useIOSDesign().enabled;
  const editorKey = useOpaqueRenderKey(scopeKey);
  const setBody = (body: string) => onChange({ ...value, body });
  const body = {
    value: value.body,
    placeholder: '付费正文，不会混入免费预览或通知',
    testID: 'ios-paid-post-body',
    editable: !disabled,
    maxLength: 50_000,
  };

  return (
    <View testID="ios-paid-post-editor">
      {allowToggle && (
        <SpacedButton
          title={value.enabled ? '改为免费图文（清除付费正文）' : '添加钻石付费正文'}
          variant="light"
          disabled={disabled}
          onPress={() => onChange(value.enabled ? emptyIOSPaidPost : { ...value, enabled: true })}
        />
      )}
      {value.enabled && (
        <>
          <Notice>
            {`上方为免费预览，以下正文仅在解锁后可见。${
              allowToggle
                ? '付费附件请在专用区域添加；公开预览附件不会自动转为付费附件。'
                : '已有附件及其公开或付费可见范围保持不变。'
            }`}
          </Notice>
          <Field
            testID="ios-paid-post-price"
            aria-label="解锁所需钻石数量"
            placeholder="解锁所需钻石（整数）"
            keyboardType="number-pad"
            maxLength={6}
            editable={!disabled}
            value={value.diamonds}
            onChangeText={(diamonds) => onChange({ ...value, diamonds })}
          />
          {hasDesign ? (
            <IOSMarkdownEditor
              key={editorKey}
              {...body}
              label={BODY_LABEL}
              boundary="protected"
              onChange={setBody}
            />
          ) : (
            <Field {...body} multiline aria-label={BODY_LABEL} onChangeText={setBody} />
          )}
        </>
      )}
    </View>
  );
}
