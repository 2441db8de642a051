/*
 * Tests the requests about compatible endpoints through a real registry, as a window would ask
 * them. The handlers are registered once, and the tests share them. Covered are an analysis, a
 * preset and input that is missing or of the wrong type.
 */
import type { RequestEvent } from '@corvane/shell';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { expect, it } from 'vitest';
import { registerCompatibleEndpoints } from './registerCompatibleEndpoints.ts';

const requests = new RequestRegistry();
registerCompatibleEndpoints(requests);
/**
 * The channel is all that the event has here, hence the cast; a handler that reads more of it
 * would need a fuller one.
 */
const ask = (name: string, input?: unknown) =>
  requests.answer({ channel: `compatibleEndpoint:${name}` } as RequestEvent, input);

it('analyses an endpoint, and names a placeholder that was left in it', async () => {
  const input = {
    endpointUrl: 'https://ACCOUNT_ID.r2.cloudflarestorage.com/',
    region: 'AUTO',
    forcePathStyle: false,
  };
  // The endpoint comes back in lower case, but the placeholder as it was typed: it is looked for
  // in the raw text.
  expect(await ask('analyze', input)).toMatchObject({
    success: true,
    endpoint: { endpoint: 'https://account_id.r2.cloudflarestorage.com', forcePathStyle: false },
    region: 'auto',
    placeholder: 'ACCOUNT_ID',
    profile: { id: 'cloudflare-r2', confidence: 'detected' },
  });
});

it('builds the connection of a preset', async () => {
  expect(await ask('buildPreset', { provider: 'hetzner', value: 'FSN1' })).toEqual({
    success: true,
    endpoint: 'https://fsn1.your-objectstorage.com',
    region: 'fsn1',
    forcePathStyle: true,
    label: 'Hetzner Object Storage',
    provider: 'hetzner',
  });
});

// In the second row both fields are wrong, and the endpoint is reported since it is read first.
// The object in the last row would throw if it were made into a string; it must count as no text.
it.each([
  ['analyze', undefined, 'Endpoint must be a valid absolute URL'],
  ['analyze', { endpointUrl: 'ftp://s3.example.com', region: '-' }, 'Endpoint must use HTTP or HTTPS'],
  ['analyze', { endpointUrl: 'https://s3.example.com' }, 'Signing Region may contain only'],
  ['buildPreset', undefined, 'Unknown S3-compatible provider preset'],
  ['buildPreset', { provider: 'minio', value: { toString: 1 } }, 'Endpoint must be a valid absolute URL'],
])('answers what is wrong: %s %o', async (name, input, error) => {
  expect(await ask(name, input)).toEqual({ success: false, error: expect.stringContaining(error) });
});
