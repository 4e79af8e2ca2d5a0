interface Action {
  title: string;
  onPress: () => void;
  disabled?: boolean;
}

export interface DraftMenuEntry extends Action {
  id: string;
  destructive?: boolean;
}

/** A choice in the menu counts only while its function is still offered, so keep these steady between renders. */
export interface IOSDraftActionBarProps {
  /** Names the state of the form that the bar acts on. A press meant for another state does nothing. */
  scopeKey: string;
  hasInput: boolean;
  hasSavedDraft: boolean;
  onSave: () => void;
  /** Absent while it isn't allowed, like `onDelete`. */
  onRestore?: () => void;
  onDelete?: () => void;
  preview?: Omit<Action, 'title'> & { title?: string };
  submit?: Action;
  more?: readonly DraftMenuEntry[];
  disabled?: boolean;
  /** Turns off the button that saves or restores. */
  draftDisabled?: boolean;
}

/** What the bar offers in each of its places. */
export function draftActions(props: IOSDraftActionBarProps) {
  const { hasInput, hasSavedDraft, onSave, preview, submit, more = [], draftDisabled } = props;
  const restore = hasSavedDraft ? props.onRestore : undefined;
  const remove = hasSavedDraft ? props.onDelete : undefined;
  const draft: Action =
    restore && !hasInput
      ? { title: '恢复草稿', onPress: restore, disabled: draftDisabled }
      : { title: '保存草稿', onPress: onSave, disabled: draftDisabled || !hasInput };

  const menu: DraftMenuEntry[] = [];
  if (restore && hasInput) menu.push({ id: 'restore', title: '恢复已保存草稿', onPress: restore });
  if (remove) menu.push({ id: 'delete', title: '删除本机草稿', onPress: remove, destructive: true });
  menu.push(...more.filter(({ disabled }) => !disabled));

  return { draft, preview: preview && { ...preview, title: preview.title ?? '预览' }, submit, menu };
}
