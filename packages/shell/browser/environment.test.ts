/*
 * Checks which variables the browser inherits and when a missing screen is an error, with
 * environment and platform passed in.
 */
import { expect, it } from 'vitest';
import { browserEnvironment, requireScreen } from './environment.ts';

it('gives the browser what it needs, and no keys', () => {
  // LANG already names UTF-8, so no locale variables are added and the result equals this object.
  const needed = {
    DISPLAY: ':0',
    DBUS_SESSION_BUS_ADDRESS: 'unix:path=/run/user/1000/bus',
    XDG_ACTIVATION_TOKEN: 'start',
    HTTPS_PROXY: 'http://proxy:8080',
    LANG: 'de_DE.UTF-8',
  };
  // The lower-case name shows that the prefix is matched regardless of case.
  const keys = {
    AWS_ACCESS_KEY_ID: 'AKIA',
    AWS_SECRET_ACCESS_KEY: 'secret',
    AWS_SESSION_TOKEN: 'token',
    aws_container_authorization_token: 'token',
    CORVANE_OLD_CREDENTIALS_KEY: 'key',
  };
  expect(browserEnvironment({ ...needed, ...keys }, 'linux')).toEqual(needed);
});

it('says why there can be no window', () => {
  expect(() => requireScreen({}, 'linux')).toThrow('There is no screen');
  for (const name of ['DISPLAY', 'WAYLAND_DISPLAY']) requireScreen({ [name]: ':0' }, 'linux');
  requireScreen({}, 'darwin');
});
