/*
 * Runs the status hook and the banner together in a browser against a stubbed API, and checks the
 * text for three restore states.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { RestoreState } from '@corvane/bridge/bucket-settings/archive.ts';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, inWindow } from '../../testing/index.ts';
import { RestoreStatusBanner } from './RestoreStatusBanner.tsx';
import { useGlacierRestoreStatus } from './useGlacierRestoreStatus.ts';

function Screen({ versionId }: { versionId: string }) {
  // `versionId` is part of the hook's query key, so a rerender with another version asks the stub
  // anew.
  const status = useGlacierRestoreStatus({ bucketName: 'archive', key: 'film.mov', versionId });
  return <RestoreStatusBanner status={status} />;
}

test('tells of each version how it stands with the archive', async () => {
  const states: Record<string, RestoreState> = {
    v1: { state: 'not-glacier', reason: 'Glacier Instant Retrieval is accessed directly.' },
    v2: { state: 'restored', expiresAt: 'Wed, 21 Oct 2026 07:28:00 GMT' },
    // So a compatible server may write it.
    v3: { state: 'restored', expiresAt: 'in three days' },
  };
  // Echoes the requested address and picks the state by version; the storage class is the same for
  // all three.
  const getRestoreStatus: Api['glacier']['getRestoreStatus'] = async ({ versionId, ...object }) => ({
    success: true,
    ...object,
    storageClass: 'GLACIER',
    restore: states[versionId!]!,
  });
  answerApi({ glacier: { getRestoreStatus } as Api['glacier'] });
  // A locator is resolved anew at each assertion, so this one serves all the renders.
  const shown = page.getByRole('status');

  const { rerender } = await render(inWindow(<Screen versionId="v1" />));
  await expect
    .element(shown)
    .toHaveTextContent('Restore not requiredGlacier Instant Retrieval is accessed directly.');
  await rerender(inWindow(<Screen versionId="v2" />));
  // The pattern ends at the date and leaves open what the formatter writes after it.
  await expect.element(shown).toHaveTextContent(/The restored copy is available until Oct 21, 2026/);
  await rerender(inWindow(<Screen versionId="v3" />));
  // `Date.parse` yields NaN for this text, so the banner repeats it unchanged.
  await expect.element(shown).toHaveTextContent('The restored copy is available until in three days.');
});
