/*
 * Draws the whole window in a browser, with the providers it needs, and checks the notice for
 * features that are still to come. The session is answered as signed out, and the notice is opened
 * through its store, so no feature has to be clicked.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { StrictMode } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { BillableOperationProvider } from '../../cost/index.ts';
import { answerApi } from '../../testing/index.ts';
import { ToastProvider } from '../../ui/index.ts';
import { notHereYetStore } from '../../window/index.ts';
import { App } from './App.tsx';

test('what is still to be built says so', async () => {
  answerApi({
    getAwsSessionStatus: async () => ({ success: true, session: { authMethod: null, profileName: null } }),
  });
  await render(
    <StrictMode>
      <QueryClientProvider client={new QueryClient()}>
        <ToastProvider>
          <BillableOperationProvider currentRegion={() => ''}>
            <App />
          </BillableOperationProvider>
        </ToastProvider>
      </QueryClientProvider>
    </StrictMode>,
  );
  // Waits until the window has settled on its signed-out state before the notice is opened.
  await expect.element(page.getByRole('heading', { name: 'Not signed in' })).toBeVisible();

  notHereYetStore.setState({ isOpen: true, feature: 'Lambda triggers' });
  const notice = page.getByRole('dialog', { name: 'Not here yet' });
  await expect
    .element(notice)
    .toHaveTextContent('Lambda triggers will come with a later version of Corvane.');
  // The words are copied as text before Enter, to be compared with what the closing dialog still
  // shows.
  const { textContent } = notice.element();
  // Keeps the element itself, so that its text can be read while it fades without finding it by
  // role again.
  const dialog = notice.element();
  await userEvent.keyboard('{Enter}');
  // The dialog fades with the same words.
  expect(dialog.textContent).toBe(textContent);
  await expect.element(notice).not.toBeInTheDocument();
});
