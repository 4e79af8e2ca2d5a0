import { testReader } from '../../core/testing/replies';
import { verifyCredentialReceipt } from '../security/credentialReplies';
import { readAvatarGrant } from './avatarGrant';
import { readOwnProfile } from './ownProfile';
import { readProfileSnapshot } from './revision/profileRevisionRecord';

const id = '0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c6d';
const bare = {
  id,
  nickname: 'a',
  publicId: 'b',
  phoneMasked: 'c',
  phoneVerified: true,
  passwordConfigured: true,
};
const user = { ...bare, bio: 'd', avatarUrl: '/e', profileRevision: 'f'.repeat(64) };
const nulls = { ...user, bio: null, avatarUrl: null };

testReader('a profile', (reply) => readOwnProfile(reply, id), user, bare, {
  ...nulls,
  profileRevision: null,
});
testReader('a versioned profile', (reply) => readProfileSnapshot(reply, id), user, nulls);
testReader('the receipt of a password', (reply) => verifyCredentialReceipt(reply, bare).id, {
  configured: true,
  user,
});

const upload = { method: 'PUT', objectKey: `avatars/${id}/0123456789abcdef.png` };
testReader(
  'the grant for an avatar',
  (reply) => readAvatarGrant(reply, id),
  { reference: 'a', upload: { ...upload, uploadUrl: 'https://a.example/b', headers: { a: 'b' } } },
  { reference: 'a', upload: { ...upload, uploadUrl: null, headers: {} } },
  { reference: 'a', upload },
);
