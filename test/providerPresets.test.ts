/*
 * Compares the providers offered in the window with those of the main process, pair by pair and in
 * the same order, so that neither list can change alone.
 */
import { expect, it } from 'vitest';
import { COMPATIBLE_PROVIDERS } from '../packages/main/connections/compatible/providers.ts';
import { compatibleProviderPresets } from '../packages/renderer/connections/compatible/providerPresets.ts';

it('offers in the window the providers that the main process can connect to', () => {
  // A preset without `valueField` has to belong to a provider whose input is `none`.
  expect(compatibleProviderPresets.map(({ id, group, valueField }) => [id, group, !valueField])).toEqual(
    COMPATIBLE_PROVIDERS.map(({ id, kind, input }) => [id, kind, input === 'none']),
  );
});
