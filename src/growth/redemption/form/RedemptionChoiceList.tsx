import { BrandLoadingIndicator, Button, ChoiceRow, Empty, Notice } from '../../../ui/widgets';
import { CODE_STATUSES } from '../redemptionChoices';
import type { RedemptionEditor, RedemptionEditorState } from './createRedemptionEditor';

export interface RedemptionControls {
  state: RedemptionEditorState;
  editor: RedemptionEditor;
  disabled: boolean;
}

const KINDS = [
  { value: 'course', label: '课程' },
  { value: 'activity', label: '活动' },
  { value: 'community', label: '当前社群' },
] as const;

/** What the new codes are for, or which code is to be disabled. */
export function RedemptionChoiceList({ state, editor, disabled }: RedemptionControls) {
  const { list, isListLoading, listError, selection } = state;
  const creates = editor.action === 'create';
  const isWaiting = disabled || isListLoading;
  return (
    <>
      {creates && (
        <ChoiceRow
          tone="dark"
          role="radio"
          choices={KINDS}
          selected={state.kind}
          onSelect={editor.chooseKind}
          disabled={disabled}
        />
      )}
      {isListLoading && <BrandLoadingIndicator label="正在加载可选内容…" />}
      {listError !== '' && (
        <>
          <Notice danger>{listError}</Notice>
          <Button title="重试加载" variant="light" disabled={isWaiting} onPress={() => editor.loadList(1)} />
        </>
      )}
      {list?.items.length === 0 && !isListLoading && listError === '' && (
        <Empty>{creates ? '暂无可选兑换内容' : '本批次暂无兑换码'}</Empty>
      )}
      {list?.items.map((choice) => {
        const { id, title, status } = choice;
        const isSelected = id === selection?.id;
        return (
          <Button
            key={id}
            title={`${isSelected ? '已选：' : ''}${title}${status ? `（${CODE_STATUSES[status]}）` : ''}`}
            variant={isSelected ? 'dark' : 'light'}
            disabled={isWaiting || (!creates && status !== 'active')}
            onPress={() => editor.choose(choice)}
          />
        );
      })}
      {list?.hasMore && (
        <Button
          title="加载更多可选对象"
          variant="light"
          disabled={isWaiting}
          onPress={() => editor.loadList(list.page + 1)}
        />
      )}
      {state.tickets.map((ticket) => (
        <Button
          key={ticket.id}
          title={`${ticket.id === state.ticket?.id ? '已选票种' : '票种'}：${ticket.title}`}
          variant="light"
          disabled={disabled}
          onPress={() => editor.edit({ ticket })}
        />
      ))}
    </>
  );
}
