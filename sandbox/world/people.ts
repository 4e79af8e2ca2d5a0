/*
 * Turns each line of the `people` text into an account record, with its id, picture and joining
 * time derived from the nickname.
 */
import { idOf } from '../ids';
import { pictureUrl } from '../pictures/pictureUrl';
import { chance } from './chance';
import { textLines } from './readText';
import { pastTime } from './time';

export type Certification = 'individual' | 'enterprise' | 'individual_business';

const CERTIFICATIONS: Partial<Record<string, Certification>> = {
  个人: 'individual',
  企业: 'enterprise',
  个体: 'individual_business',
};

/** Everyone whom the texts mention, beside the accounts that one signs in with. */
export function createPeople(now: number, count: number) {
  return textLines('people').map((line, i) => {
    // The defaults cover a short line: with a nickname alone, the bio is empty and the
    // certification null.
    const [nickname = '', bio = '', certification = ''] = line.split('｜');
    // Numbering goes on after the `count` accounts that exist already: with 10 of them, the first
    // line gets 11 and the public id ZTV100011.
    const number = count + i + 1;
    return {
      id: idOf(`account ${nickname}`),
      phone: String(13_800_000_000 + number),
      password: null,
      nickname,
      bio,
      avatarUrl: chance(`avatar ${nickname}`) < 0.7 ? pictureUrl('face', nickname) : null,
      publicId: `ZTV${100_000 + number}`,
      joinedAt: pastTime(`account ${nickname}`, now, 900),
      certification: CERTIFICATIONS[certification] ?? null,
    };
  });
}
