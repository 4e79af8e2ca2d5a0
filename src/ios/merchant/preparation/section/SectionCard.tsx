/*
 * Draws the shell around a section's form: title, notice, toggle, status message and the three
 * closing buttons, with the caller's fields in between. State and actions come in through
 * `section`, the object that useSection returns, and the card keeps no state of its own. The
 * fields learn through the ControlsEnabled context whether they may be used. PerSubject goes
 * outside the component that calls the hook, so that its state belongs to one identity.
 */
import type { ReactElement, ReactNode } from 'react';

import type { Operation } from '../../../../core/currentness/createOperations';
import { OpaqueRenderScope } from '../../../../navigation/useOpaqueRenderKey';
import { Button, Card, Notice, SectionTitle, SpacedButton } from '../../../../ui/widgets';
import { MessageLine } from '../../../pageParts';
import { Action, ControlsEnabled, Line } from './controls';
import type { Section, SectionProps } from './useSection';

/** Begins a form anew for another account, session, community or subject. */
export function PerSubject({ of, children }: { of: SectionProps; children: ReactElement }) {
  // An array in JSON keeps its parts apart: ["a","bc"] and ["ab","c"] give different texts, where
  // plain joining would give the same one.
  const identity = JSON.stringify([of.context, of.profile.id, of.profile.subjectType]);
  return <OpaqueRenderScope identity={identity}>{children}</OpaqueRenderScope>;
}

interface SectionCardProps<Draft> {
  section: Section<Draft>;
  legalName: string;
  check: Operation;
  children: ReactNode;
}

export function SectionCard<Draft>({ section, legalName, check, children }: SectionCardProps<Draft>) {
  const { words, isOpen, enabled } = section;
  const [verb, name] = words.toggle;
  const [checkTitle, keepTitle, clearTitle] = words.buttons;
  // The foot notice exists only in the open form. Once closed, the message has to move back to the
  // line under the toggle.
  const isAtFoot = isOpen && section.isAtFoot;

  return (
    <Card>
      <SectionTitle>{words.title}</SectionTitle>
      <Notice>{words.about}</Notice>
      <SpacedButton
        variant="light"
        title={`${isOpen ? '收起' : verb}${name}`}
        disabled={!section.canToggle}
        onPress={section.toggle}
      />
      {!isAtFoot && <MessageLine {...section} />}
      {isOpen && (
        <ControlsEnabled value={enabled}>
          <Line>原主体：{legalName}</Line>
          {children}
          {/* Below the buttons it could stand under the edge of the window. */}
          {isAtFoot && <Notice>{section.message}</Notice>}
          <Button title={checkTitle} disabled={!enabled} onPress={() => section.check(check)} />
          <Button title={keepTitle} disabled={!enabled} onPress={section.keep} />
          <Action title={clearTitle} onPress={section.clear} />
        </ControlsEnabled>
      )}
    </Card>
  );
}
