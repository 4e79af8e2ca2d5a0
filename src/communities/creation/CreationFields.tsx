import { Text } from 'react-native';

import { Button, ButtonRow, Field } from '../../ui/widgets';
import type { CommunityCreation, CreationState } from './createCommunityCreation';
import { DESCRIPTION_LIMIT, isLongEnough, NAME_LIMIT } from './creationRecord';
import { useCreationStyles } from './useCreationStyles';

interface CreationFieldsProps {
  state: CreationState;
  creation: CommunityCreation;
  name: { label?: string; placeholder: string };
  description: { label?: string; placeholder: string };
  submitTitle: string;
}

export function CreationFields({ state, creation, name, description, submitTitle }: CreationFieldsProps) {
  const styles = useCreationStyles();
  const { typed, busy } = state;
  return (
    <>
      {name.label !== undefined && <Text style={styles.label}>{name.label}</Text>}
      <Field
        aria-label="新社群名称"
        placeholder={name.placeholder}
        maxLength={NAME_LIMIT}
        enterKeyHint="next"
        readOnly={busy}
        value={typed.name}
        onChangeText={(text) => creation.type({ name: text })}
      />
      {description.label !== undefined && <Text style={styles.label}>{description.label}</Text>}
      <Field
        aria-label="新社群简介"
        placeholder={description.placeholder}
        maxLength={DESCRIPTION_LIMIT}
        multiline
        numberOfLines={5}
        readOnly={busy}
        value={typed.description}
        onChangeText={(text) => creation.type({ description: text })}
      />
      <ButtonRow>
        <Button
          title={submitTitle}
          disabled={busy || !isLongEnough(typed.name)}
          onPress={() => void creation.submit()}
        />
        <Button
          title="保存本机草稿"
          variant="light"
          disabled={busy}
          onPress={() => void creation.saveDraft()}
        />
      </ButtonRow>
    </>
  );
}
