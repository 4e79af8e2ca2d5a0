import { memo } from 'react';

import { Checkbox } from '../../ui/widgets';

interface PlazaSubmissionOptionProps {
  allowed: boolean;
  selected: boolean;
  onChange: (selected: boolean) => void;
}

export const PlazaSubmissionOption = memo(function PlazaSubmissionOption({
  allowed,
  selected,
  onChange,
}: PlazaSubmissionOptionProps) {
  const choice = selected ? '已勾选' : '未勾选';
  return (
    <Checkbox
      mark="box"
      label="投稿广场"
      hint={
        allowed ? '勾选后由平台审核，通过后才会公开展示' : '未授权 · 请联系社群主或管理员开放 plaza.submit'
      }
      spokenLabel={`投稿广场，${allowed ? choice : '未授权'}`}
      spokenHint={allowed ? '发布成功后提交平台广场审核' : '当前社群未授权广场投稿'}
      checked={selected}
      // A tick can outlive the right to it. Nothing could be published any more if it couldn't be taken back.
      disabled={!allowed && !selected}
      onChange={onChange}
    />
  );
});
