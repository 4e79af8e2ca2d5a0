import { Fragment } from 'react';

import { shortDateTime } from '../../../core/dateTime';
import { userStatusLabel } from '../../../core/messages/userFacing';
import { Button, ButtonRow, Card, Field, TextLine } from '../../../ui/widgets';
import type { ListedActivity } from './listedActivities';
import { type ActivityConsole, ROSTER_STEP } from './useActivityConsole';

interface ConsoleActivityCardProps {
  activity: ListedActivity;
  desk: ActivityConsole;
}

export function ConsoleActivityCard({ activity, desk }: ConsoleActivityCardProps) {
  const { id, startsAt, registrationCount, waitlistCount } = activity;
  const { locked } = desk;
  const { all = [], shown = 0 } = desk.rosters[id] ?? {};
  const listed = all.slice(0, shown);
  return (
    <Card>
      <TextLine kind="hint">
        {userStatusLabel(activity.status)} · {userStatusLabel(activity.mode)}
      </TextLine>
      <TextLine kind="title">{activity.title}</TextLine>
      <TextLine kind="hint">
        {shortDateTime(startsAt)} · 报名 {registrationCount} · 候补 {waitlistCount}
      </TextLine>
      <ButtonRow>
        <Button
          title="报名名单"
          variant="light"
          disabled={locked}
          onPress={() => desk.loadRegistrations(id)}
        />
        <Button title="确认履约完成" disabled={locked} onPress={() => desk.complete(id)} />
      </ButtonRow>
      {all.length > 0 && (
        <TextLine kind="hint">
          共 {all.length} 人 · 已显示 {listed.length} 人
        </TextLine>
      )}
      {listed.map((registration) => {
        const isCheckedIn = registration.status === 'checked_in';
        return (
          <Fragment key={registration.id}>
            <TextLine kind="label">{registration.attendeeName}</TextLine>
            <TextLine kind="hint">
              {registration.attendeePhoneMasked} · {userStatusLabel(registration.status)}
            </TextLine>
            {(isCheckedIn || registration.status === 'confirmed') && (
              <>
                <Field
                  aria-label="签到码"
                  placeholder="签到码"
                  value={desk.codes[registration.id] ?? ''}
                  editable={!locked}
                  onChangeText={(code) => desk.setCode(registration.id, code)}
                />
                <Button
                  title={isCheckedIn ? '已签到' : '核销'}
                  disabled={locked || isCheckedIn}
                  onPress={() => desk.checkin(registration)}
                />
              </>
            )}
          </Fragment>
        );
      })}
      {shown < all.length && (
        <Button
          title={`加载更多报名（${shown}/${all.length}）`}
          variant="light"
          onPress={() => desk.setRoster(id, { all, shown: shown + ROSTER_STEP })}
        />
      )}
    </Card>
  );
}
