import { Text, View } from 'react-native';

import { mobileBusinessStatus, mobileUserCopy } from '../../../core/messages/mobileErrorMessage';
import { AndroidDataExportControl } from '../../../management/export/AndroidDataExportControl';
import { Button, ButtonRow, Card, Empty, Field, Notice, Outcome, SectionTitle } from '../../../ui/widgets';
import { useManageStyles } from '../useManageStyles';
import type { ActivityWorkspace } from './createActivityWorkspace';
import type { ManagedRegistration } from './managedRegistrations';
import type { WorkspaceState } from './workspaceState';

interface Owner {
  accountId: string;
  token: string;
  communityId: string;
  activityId: string;
}

interface ListProps {
  state: WorkspaceState;
  workspace: ActivityWorkspace;
  owner: Owner;
}

/** What stands above the registrations. It's kept while they are scrolled, as an export that is taken down ends. */
export function RegistrationHead({ state, workspace, owner }: ListProps) {
  const { registrationRead: reading, registrationError: error } = state;
  const held = state.registrations[owner.activityId];
  return (
    <>
      {reading === 'all' && !held && <Notice>正在读取报名与签到记录…</Notice>}
      {error !== '' && (
        <>
          <Notice danger>{error}</Notice>
          <Button
            title="重新加载报名名单"
            variant="light"
            disabled={reading !== null}
            onPress={() => void workspace.readRegistrations()}
          />
        </>
      )}
      {held && <SectionTitle>{`共 ${held.total} 人 · 已加载 ${held.items.length} 人`}</SectionTitle>}
      {held?.total === 0 && error === '' && <Empty>暂无报名记录</Empty>}
      {held && error === '' && <Export {...owner} />}
    </>
  );
}

/**
 * The registrations of an activity as rows of the page, which draws only those in sight. They stay while they are read
 * again: else each check-in would end at the top of the list.
 */
export function registrationRows({ state, workspace, owner }: ListProps) {
  const held = state.registrations[owner.activityId];
  return (
    <>
      {held?.items.map((registration) => (
        <RegistrationRow key={registration.id} {...{ registration, state, workspace }} />
      ))}
      {held && !state.registrationError && !state.moreRegistrationsError && held.page < held.pageCount && (
        <Button
          title={`加载更多报名（${held.items.length}/${held.total}）`}
          variant="light"
          disabled={state.registrationRead !== null}
          onPress={() => void workspace.readRegistrations(true)}
        />
      )}
    </>
  );
}

function Export({ accountId, token, ...activity }: Owner) {
  return (
    <View style={useManageStyles().above}>
      <AndroidDataExportControl
        accountId={accountId}
        token={token}
        target={{ kind: 'registrations', ...activity }}
      />
    </View>
  );
}

interface RegistrationRowProps {
  registration: ManagedRegistration;
  state: WorkspaceState;
  workspace: ActivityWorkspace;
}

function RegistrationRow({ registration, state, workspace }: RegistrationRowProps) {
  const { id, attendeeName, attendeePhoneMasked, status } = registration;
  const styles = useManageStyles();
  const takesCode = status === 'confirmed' && !state.checkingIn;
  return (
    <Card testID="managed-registration">
      <Text style={styles.title}>{attendeeName}</Text>
      <Text style={styles.note}>
        {`${attendeePhoneMasked} · ${mobileBusinessStatus('registration', status)}`}
      </Text>
      {(status === 'confirmed' || status === 'checked_in') && (
        <ButtonRow>
          <Field
            style={styles.besideButton}
            placeholder="签到码"
            accessibilityLabel={`${attendeeName}的签到码`}
            autoCapitalize="none"
            autoCorrect={false}
            value={state.codes[id] ?? ''}
            editable={takesCode}
            onChangeText={(code) => workspace.setCode(id, code)}
          />
          <Button
            title={status === 'confirmed' ? '核销' : '已签到'}
            disabled={!takesCode || state.registrationRead !== null || state.registrationError !== ''}
            onPress={() => void workspace.checkin(registration)}
          />
        </ButtonRow>
      )}
      {state.refusedId === id && (
        <Outcome below danger>
          {mobileUserCopy(state.message)}
        </Outcome>
      )}
    </Card>
  );
}
