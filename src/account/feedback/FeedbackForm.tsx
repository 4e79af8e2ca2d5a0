/*
 * Draws the inputs for new feedback from a state snapshot and hands each change back to the form's
 * actions. It keeps no draft of its own, so an edit the form ignores doesn't show up here.
 * Everything is locked while the form is busy, and submitting also stays locked while a receipt is
 * pending or the text is too short.
 */
import { useRecordStyles } from '../../ui/useRecordStyles';
import { Button, Card, ChoiceRow, Field } from '../../ui/widgets';
import { type FeedbackFormActions, type FeedbackFormState, isLongEnough } from './createFeedbackForm';
import { FEEDBACK_CATEGORIES } from './feedbackReplies';

export function FeedbackForm({ state, form }: { state: FeedbackFormState; form: FeedbackFormActions }) {
  const { category, title, body, images, busy, receiptPending } = state;
  const hasImages = images.length > 0;
  // Used only when the form isn't busy: receiptPending is already true while the feedback is on
  // its way, and the button then still reads as submitting.
  const submitTitle = receiptPending ? '受理结果待核对' : '提交平台受理';
  return (
    <Card style={useRecordStyles().lines}>
      <ChoiceRow
        layout="chips"
        role="radio"
        choices={FEEDBACK_CATEGORIES}
        selected={category}
        onSelect={(value) => form.edit({ category: value })}
        disabled={busy}
      />
      <Field
        placeholder="标题"
        value={title}
        onChangeText={(text) => form.edit({ title: text })}
        editable={!busy}
      />
      <Field
        placeholder="详细说明"
        value={body}
        onChangeText={(text) => form.edit({ body: text })}
        editable={!busy}
        multiline
      />
      <Button
        title={
          hasImages ? `已选择 ${images.length} 张证据图片（点击继续添加）` : '选择证据图片（可选，最多 6 张）'
        }
        variant="light"
        disabled={busy}
        onPress={() => void form.chooseImages()}
      />
      {hasImages && (
        <Button
          title="清空已选图片"
          variant="light"
          disabled={busy}
          onPress={() => form.edit({ images: [] })}
        />
      )}
      <Button
        title={busy ? '提交中…' : submitTitle}
        disabled={busy || receiptPending || !isLongEnough(state)}
        onPress={() => void form.submit()}
      />
    </Card>
  );
}
