import type { Api } from '@corvane/bridge/api.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, inWindow } from '../../testing/index.ts';
import { useVersionHistory } from './useVersionHistory.ts';

const getBucketVersioning = vi.fn<Api['getBucketVersioning']>();
const tells = (status: 'Enabled' | 'Suspended' | 'Disabled') =>
  ({ success: true, status, mfaDelete: 'Disabled' }) as const;

beforeEach(() => {
  getBucketVersioning.mockReset();
  answerApi({ getBucketVersioning });
});

function History() {
  const { state, error, retry } = useVersionHistory('photos');
  return (
    <button type="button" onClick={retry}>
      {state} {error?.message}
    </button>
  );
}

test('tells whether a bucket has versions, keeps what it knows, and asks again', async () => {
  const first = Promise.withResolvers<ReturnType<typeof tells>>();
  getBucketVersioning.mockReturnValueOnce(first.promise);
  await render(inWindow(<History />));
  const shown = page.getByRole('button');
  await expect.element(shown).toHaveTextContent(/^loading$/);
  first.resolve(tells('Disabled'));
  await expect.element(shown).toHaveTextContent(/^off$/);

  const denied = { success: false, code: 'AccessDenied', error: 'Access denied' } as const;
  for (const [reply, text] of [
    [denied, 'error Access denied'],
    [tells('Suspended'), 'history'],
    [denied, 'history Access denied'],
    [tells('Enabled'), 'history'],
  ] as const) {
    getBucketVersioning.mockResolvedValueOnce(reply);
    await shown.click();
    await expect.element(shown).toHaveTextContent(new RegExp(`^${text}$`));
  }
});
