/*
 * Shows toasts in the browser through `Pusher`, a button that hands a prepared list to `useToast`.
 * Each test starts with the `push` helper, which renders a provider, presses that button and waits
 * until movement has ended. The tests then read roles, press the toasts' own buttons, or record
 * how a toast looks as it comes and goes.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible, untilStill } from '../testing/index.ts';
import { Button, ToastProvider, type ToastRequest, useToast } from './index.ts';

/** No toast leaves by itself while a busy machine takes its time. */
const duration = 60_000;

function Pusher({ toasts }: { toasts: ToastRequest[] }) {
  const { push } = useToast();
  return <Button onClick={() => toasts.forEach(push)}>Push</Button>;
}

const push = async (...toasts: ToastRequest[]) => {
  await render(
    <ToastProvider>
      <Pusher toasts={toasts} />
    </ToastProvider>,
  );
  await page.getByRole('button', { name: 'Push' }).click();
  await untilStill();
};

test('tells of failures as alerts, of everything else as status', async () => {
  const variants = ['info', 'success', 'warning', 'error'] as const;
  await push(...variants.map((variant) => ({ variant, title: variant, message: 'What happened', duration })));
  await expect.element(page.getByText('What happened').first()).toBeVisible();
  const roles = document.querySelectorAll('[data-slot=toast-viewport] > *');
  // The roles stand in the order of pushing, so the one `alert` belongs to `error`, the last of
  // the variants.
  expect([...roles].map((toast) => toast.role)).toEqual(['status', 'status', 'status', 'alert']);
  await expectAccessible();
});

test('runs its action once and leaves, or only leaves', async () => {
  const onClick = vi.fn();
  await push({ title: 'Moved', duration, action: { label: 'Undo', onClick } }, { title: 'Saved', duration });
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect.element(page.getByText('Moved')).not.toBeInTheDocument();
  // Each toast has a Close button of its own, so `Moved` must be gone before this locator can
  // point at a single one.
  await page.getByRole('button', { name: 'Close' }).click();
  await expect.element(page.getByText('Saved')).not.toBeInTheDocument();
  expect(onClick).toHaveBeenCalledOnce();
});

test('without motion it stands in its place as soon as it comes, and is out of sight as soon as it is closed', async () => {
  const looks: unknown[] = [];
  const observer = new MutationObserver(() => {
    const toast = document.querySelector('[data-slot=toast-viewport] > *');
    // Before the toast comes and after it is removed there is nothing to measure, so two looks
    // remain: one on arrival, one when `data-leaving` is set.
    if (!toast) return;
    const isInside = toast.getBoundingClientRect().left >= 0;
    looks.push({ isInside, opacity: getComputedStyle(toast).opacity });
  });
  observer.observe(document.body, { subtree: true, childList: true, attributeFilter: ['data-leaving'] });
  await push({ title: 'Saved', duration });
  await page.getByRole('button', { name: 'Close' }).click();
  await expect.element(page.getByText('Saved')).not.toBeInTheDocument();
  observer.disconnect();
  expect(looks).toEqual([
    { isInside: true, opacity: '1' },
    { isInside: false, opacity: '0' },
  ]);
});
