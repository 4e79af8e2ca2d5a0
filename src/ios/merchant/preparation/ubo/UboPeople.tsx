/*
 * Edits up to four beneficial owners, one slot at a time. The draft lives in the section and the
 * slot number in the parent, so this component keeps no state. Changes are written as functions
 * from the last draft to the next: typed text goes through `edit`, while a picked image and a
 * confirmed clearing go through `setDraft`. Picking an image inspects the file on the phone and
 * links it to the slot and side; it isn't uploaded.
 */
import { Fragment } from 'react';

import { labelFor } from '../../../../core/labels';
import { ButtonRow, Notice } from '../../../../ui/widgets';
import type { MerchantContext } from '../../onboarding/merchantAccess';
import { FOREIGN_PASSPORT, identityDocumentOptions, NO_END } from '../identity/identityDocuments';
import { IMAGE_TYPES, PICK_CANCELLED, pickMaterials } from '../section/boundFiles';
import { captionOf, chooseOption } from '../section/chooseOption';
import { Action, Inputs, Line } from '../section/controls';
import { demand } from '../section/sectionRules';
import type { Section } from '../section/useSection';
import { emptyUboPerson, type UboDraft, uboFields, type UboPerson } from './uboDraft';
import { localUboMaterial, type Side, SIDES } from './uboMaterial';
import { ownerLabel } from './uboPreparation';

const SIDE_WORDS = {
  front: { name: '证件正面／资料页', unbind: '解除正面关联' },
  back: { name: '证件反面', unbind: '解除反面关联' },
};
const STATE_LABELS = { reserved: '原凭证待核对', local: '本机已关联，未上传' };

interface UboPeopleProps {
  context: MerchantContext;
  section: Section<UboDraft>;
  slot: number;
  onSlot: (slot: number) => void;
}

/** The four slots, and the form of the current one. */
export function UboPeople({ context, section, slot, onSlot }: UboPeopleProps) {
  const { draft, edit, setDraft } = section;
  const person = draft.people[slot] ?? emptyUboPerson();
  const { idDocType } = person.fields;
  const owner = ownerLabel(slot);

  // Makes an updater that replaces the current slot and leaves the others as they are: at slot 1,
  // [a, b, c, d] becomes [a, b with the change, c, d]. `change` gets the person from the last
  // draft and not the rendered one, so a change made in between isn't overwritten.
  const changed = (change: (person: UboPerson) => Partial<UboPerson>) => (last: UboDraft) => ({
    ...last,
    people: last.people.map((other, index) => (index === slot ? { ...other, ...change(other) } : other)),
  });
  const write = (key: keyof UboPerson['fields'], text: string) =>
    edit(changed(({ fields }) => ({ fields: { ...fields, [key]: text } })));

  const typeQuestion = {
    title: `${owner}证件类型`,
    message: '按原件选择，变更类型会解除此人的本机证件关联。',
    options: identityDocumentOptions,
  };
  // Choosing the same type again keeps the images. Another type drops both sides, because they
  // show the former document, but keeps the typed texts, number and dates included.
  const withType = (last: UboDraft, code: string) =>
    code === idDocType
      ? last
      : changed(({ fields }) => ({ fields: { ...fields, idDocType: code }, front: null, back: null }))(last);

  // The slot and side are those of the press, and they go into the binding as well as into the
  // updater, so both agree even if another slot is shown by the time the file has been inspected.
  const chooseMaterial = (side: Side) =>
    section.act(async ({ isCurrent }) => {
      const picked = await pickMaterials(IMAGE_TYPES, false);
      // A cancelled choice ends with a message and leaves an earlier image linked.
      if (!picked) return PICK_CANCELLED;
      demand(picked[0], '请选择一张完整的证件图片');
      const binding = await localUboMaterial(picked[0], context, draft.profileId, slot, side);
      // Asked after both waits, since the section may have moved on while the picker was open or
      // the file was read. A late result is then kept out of the draft.
      if (isCurrent()) setDraft(changed(() => ({ [side]: binding })));
      return '仅关联了本机证件图片，尚未上传或取得可提交凭证。';
    });

  // `emptyUboPerson` returns all three members, so the merge in `changed` leaves nothing of the
  // old person. The slot itself stays, because the draft must hold four people, and so does the
  // `sole` declaration.
  const clearPerson = () =>
    section.confirm('清除此人的本机资料？', '只清除文字和材料关联，不删除原文件或已有申请。', async () =>
      setDraft(changed(emptyUboPerson)),
    );

  return (
    <>
      <ButtonRow>
        {draft.people.map((_person, index) => (
          <Action
            key={index}
            title={ownerLabel(index) + (index === slot ? ' · 当前' : '')}
            onPress={() => onSlot(index)}
          />
        ))}
      </ButtonRow>
      <Action
        title={`${typeQuestion.title}：${captionOf(identityDocumentOptions, idDocType)}`}
        onPress={() => chooseOption(section, typeQuestion, withType)}
      />
      <Inputs
        table={uboFields}
        texts={person.fields}
        keys={['name', 'idNumber', 'idCardAddress', 'idCardPeriodBegin', 'idCardPeriodEnd']}
        owner={owner}
        onChange={write}
      />
      <Action title="证件长期有效" onPress={() => write('idCardPeriodEnd', NO_END)} />
      {SIDES.map((side) => {
        const { name, unbind } = SIDE_WORDS[side];
        // Undefined without a binding, which gives the label for an unlinked side. The action to
        // unlink is offered for 'local' alone, so a reserved image can't be dropped with it.
        const state = person[side]?.state;
        return (
          <Fragment key={side}>
            <Line>
              {name}：{labelFor(STATE_LABELS, state, '未关联')}
            </Line>
            {side === 'back' && idDocType === FOREIGN_PASSPORT ? (
              <Notice>外国护照不需要反面，不会生成反面材料。</Notice>
            ) : (
              <Action title={`选择${name}`} disabled={!idDocType} onPress={() => chooseMaterial(side)} />
            )}
            {state === 'local' && (
              <Action title={unbind} onPress={() => edit(changed(() => ({ [side]: null })))} />
            )}
          </Fragment>
        );
      })}
      <Notice>每张图片不超过5MB，仅支持JPG、PNG、BMP。这里不会上传文件、生成凭证或申请签约。</Notice>
      <Action title={`清空${owner}本机资料`} onPress={clearPerson} />
    </>
  );
}
