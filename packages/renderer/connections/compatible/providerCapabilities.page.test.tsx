/*
 * Tests the preset hints kept in localStorage, then the hooks that tell screens about the provider
 * of the current connection. The hint tests write and read directly; the last one drives the
 * credentials store and watches two screens follow it. They meet where a kept hint changes which
 * provider is asked about.
 */
import type { CompatibleProfile } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi } from '../../testing/index.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { readProviderHint, writeProviderHint } from './providerHints.ts';
import { useCapabilityGate, useProviderCapabilities } from './useProviderCapabilities.ts';

const endpointOf = (number: number) => `https://s${number}.example.com`;

// Both localStorage and the credentials store outlive a test, so hints or a session left behind
// would leak into the next one.
beforeEach(() => {
  localStorage.clear();
  credentialsStore.getState().resetCredentials();
});

test('keeps with which preset the user connected to the last fifty endpoints', () => {
  for (let number = 1; number <= 50; number++) writeProviderHint(endpointOf(number), 'minio');
  // The first endpoint keeps its place, so it is the next to go.
  writeProviderHint(endpointOf(1), 'garage');
  expect(readProviderHint(endpointOf(1))).toBe('garage');
  // This makes 51 entries, and only the last 50 are kept. The first endpoint goes although its
  // hint was rewritten a moment ago, because an object keeps a rewritten key where it was.
  writeProviderHint(endpointOf(51), 'minio');
  expect([1, 2, 51].map((number) => readProviderHint(endpointOf(number)))).toEqual([
    undefined,
    'minio',
    'minio',
  ]);
  writeProviderHint(endpointOf(2), undefined);
  // Unlike undefined, this id is stored, but reading it finds no preset that has it.
  writeProviderHint(endpointOf(3), 'unheard-of');
  expect([2, 3].map((number) => readProviderHint(endpointOf(number)))).toEqual([undefined, undefined]);
});

// '{' does not parse, 'null' parses to null, and '7' to a number that has no entries. Each has to
// count as no hints at all.
test.each(['{', 'null', '7'])('reads and replaces hints that were damaged: %s', (entry) => {
  localStorage.setItem('corvane.compatibleProviderHints.v1', entry);
  expect(readProviderHint(endpointOf(1))).toBeUndefined();
  writeProviderHint(endpointOf(1), 'minio');
  expect(readProviderHint(endpointOf(1))).toBe('minio');
});

function Screen() {
  const { isCompatible } = useProviderCapabilities();
  const { state, reason } = useCapabilityGate('acl');
  return <p>{`${isCompatible ? 'Compatible' : 'AWS'}: ${state}. ${reason ?? ''}`}</p>;
}

test('asks once about the provider of a connection, for all screens', async () => {
  // The label repeats the preset that was asked with, or 'custom' without one, so the text on the
  // screen tells which request it came from.
  const analyze = vi.fn(async ({ provider = 'custom' }: { provider?: string }) => {
    const profile = { label: provider, capabilities: { acl: { status: 'unsupported' } } };
    return { success: true, profile: profile as Partial<CompatibleProfile> as CompatibleProfile } as never;
  });
  answerApi({ compatibleEndpointAnalyze: analyze });
  await render(
    <QueryClientProvider client={new QueryClient()}>
      <Screen />
      <Screen />
    </QueryClientProvider>,
  );
  const shown = () =>
    page
      .getByRole('paragraph')
      .elements()
      .map(({ textContent }) => textContent);
  expect(shown()).toEqual(['AWS: available. ', 'AWS: available. ']);

  const connect = (endpointUrl?: string) =>
    credentialsStore.getState().setManagedSession({ credentialType: 'accessKey', region: '', endpointUrl });
  // This address has no scheme, and the calls expected below contain only the one that follows.
  connect('s3.example.com');
  connect(endpointOf(1));
  await expect.poll(shown).toEqual(Array(2).fill('Compatible: blocked. Not supported by custom.'));
  // Two screens lead to one request, and the empty Region of the session is sent as 'auto'.
  expect(analyze.mock.calls).toEqual([[{ endpointUrl: endpointOf(1), region: 'auto' }]]);

  // The same endpoint again, this time with a preset.
  writeProviderHint(endpointOf(1), 'garage');
  connect(endpointOf(1));
  await expect.poll(shown).toEqual(Array(2).fill('Compatible: blocked. Not supported by garage.'));
  // Without an endpoint the connection counts as AWS again, and the block is gone.
  connect();
  await expect.poll(shown).toEqual(['AWS: available. ', 'AWS: available. ']);
});
