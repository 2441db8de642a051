/*
 * Tests that the status of a portal sign-in carries its times but none of its tokens, and is null
 * without an access token.
 */
import { expect, it } from 'vitest';
import { getNativeSsoStatus } from './nativeSsoStatus.ts';

it('tells how long the sign-in to a portal lasts, without its tokens', () => {
  const portal = {
    startUrl: 'https://ada.test/start',
    region: 'eu-west-1',
    expiresAt: 1,
    clientSecretExpiresAt: 2,
  };
  const token = { ...portal, accessToken: 'secret', refreshToken: 'also secret' };
  expect(getNativeSsoStatus({ retrieveSSOTokens: () => token })).toEqual({
    ...portal,
    hasRefreshToken: true,
  });
  // An empty access token counts as signed out, even though a refresh token is there.
  expect(getNativeSsoStatus({ retrieveSSOTokens: () => ({ ...token, accessToken: '' }) })).toBeNull();
  expect(getNativeSsoStatus({ retrieveSSOTokens: () => null })).toBeNull();
});
