import { expect, it } from 'vitest';
import { emptySession, type Session } from '../session/session.ts';
import { DriveCredentials } from './driveCredentials.ts';

const keys = { accessKeyId: 'AKIAADA', secretAccessKey: 'secret' };
const inOneHour = Date.now() + 3_600_000;

/**
 * An expiresAt of 0 means that no end is known. The returned session is the very object that the
 * drive holds, so later changes to it take effect.
 */
function setUp(changes: Partial<Session>, expiresAt = 0) {
  const session = { ...emptySession(), ...changes };
  const login = { expiration: new Date(inOneHour), providers: 0 };
  const cli = {
    createCliCredentialProvider: () => {
      login.providers++;
      // Reads the expiration at each call, so a provider that is already remembered can be made to
      // expire.
      return async () => ({ ...keys, expiration: login.expiration });
    },
    getActiveCliProfile: () => 'work',
  };
  const clients = { getCredentialsExpiresAt: () => expiresAt };
  return { session, login, drive: new DriveCredentials({ session, clients, cli }) };
}

const signedIn = (activeAuthMode: Session['activeAuthMode']) => ({
  activeAuthMode,
  currentCredentials: { ...keys, region: 'us-east-1' },
});

it('hands out the keys of the session for as long as they work', async () => {
  const { drive } = setUp(signedIn('sso'), inOneHour);
  expect(await drive.resolveVirtualDriveCredentials()).toEqual({ ...keys, expiresAt: inOneHour });
  expect(await setUp(signedIn('accessKey')).drive.resolveVirtualDriveCredentials()).toEqual(keys);
});

it.each([
  [emptySession(), 'Sign in to Corvane to use this drive.'],
  [signedIn('sso'), 'Your SSO session has expired. Sign in again in Corvane to keep this drive working.'],
  [
    signedIn('accessKey'),
    'These temporary keys have expired. Sign in again in Corvane to keep this drive working.',
  ],
])('tells the user what to do when there are none', async (session, message) => {
  // The time 1 is a millisecond after the start of 1970 and so long past. The empty session still
  // gets the plain message, as missing keys are noticed before the time.
  await expect(setUp(session, 1).drive.resolveVirtualDriveCredentials()).rejects.toThrow(message);
});

it('asks one provider of the AWS CLI again and again, until the Region is another one', async () => {
  const { session, login, drive } = setUp({ activeAuthMode: 'cli' });
  // The first round makes a provider, the second uses it again, and the third changes the Region,
  // which is part of the key: two providers in all.
  for (const change of [{}, {}, { currentRegion: 'eu-west-1' }]) {
    Object.assign(session, change);
    expect(await drive.resolveVirtualDriveCredentials()).toEqual({ ...keys, expiresAt: inOneHour });
  }
  expect(login.providers).toBe(2);
  login.expiration = new Date();
  await expect(drive.resolveVirtualDriveCredentials()).rejects.toThrow(
    'The AWS CLI login session has expired. Reauthenticate this profile in Corvane.',
  );
});
