/*
 * Switches by keyboard to a saved account whose sign-in has expired, and follows the focus all the
 * way: from the switcher to the menu entry, on to the dialog's button, and after Escape back to
 * the switcher. Each key is pressed only once the focus has arrived, since it would otherwise go
 * to the element before.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { savedAccountsStore } from '../../connections/index.ts';
import { BillableOperationProvider } from '../../cost/index.ts';
import { answerApi } from '../../testing/index.ts';
import { ToastProvider } from '../../ui/index.ts';
import { App } from './App.tsx';

test('switching to an expired account leads the keyboard to its sign-in dialog, and back', async () => {
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
  answerApi({
    getAwsSessionStatus: async () => ({ success: true, session: { authMethod: null, profileName: null } }),
  });
  await render(
    <QueryClientProvider client={new QueryClient()}>
      <ToastProvider>
        <BillableOperationProvider currentRegion={() => ''}>
          <App />
        </BillableOperationProvider>
      </ToastProvider>
    </QueryClientProvider>,
  );
  const account = { id: 'a', label: 'Work', authMethod: 'sso' as const, region: 'eu-west-1', createdAt: '' };
  const portal = { ssoStartUrl: 'https://portal', ssoRegion: 'eu-west-1' };
  // An `expiresAt` of 1 is long past, which makes the account an expired one. It is saved after
  // the first drawing, so the switcher learns of it from the store.
  savedAccountsStore.setState({ accounts: [{ ...account, ...portal, expiresAt: 1 }], activeAccountId: null });
  const switcher = page.getByRole('button', { name: /^AWS profile switcher/ });
  const entry = page.getByRole('menuitem', { name: /Work/ });
  // Each round ends with the focus back here, so the next can begin with Enter.
  switcher.element().focus();
  // The second time the dialog opens at once, while the window still says that it is busy with the switch.
  for (let times = 0; times < 2; times++) {
    await userEvent.keyboard('{Enter}');
    await expect.element(entry).toHaveFocus();
    await userEvent.keyboard('{Enter}');
    await expect.element(page.getByRole('button', { name: 'Continue' })).toHaveFocus();
    await userEvent.keyboard('{Escape}');
    await expect.element(switcher).toHaveFocus();
  }
  vi.restoreAllMocks();
});
