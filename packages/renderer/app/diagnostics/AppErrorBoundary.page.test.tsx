/*
 * Follows one crash from start to finish: a component throws while rendering, the boundary shows
 * its crash screen and reports the error, and a retry brings the interface back. The report is
 * caught by a fake API call, and the mail link is checked by taking its address apart.
 */
import type { RendererErrorReport } from '@corvane/bridge/app/diagnostics.ts';
import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible } from '../../testing/index.ts';
import { AppErrorBoundary } from './AppErrorBoundary.tsx';

/**
 * Kept outside the component, so the test can mend it between two retries.
 */
let isBroken = true;

function Buckets() {
  if (isBroken) throw new TypeError('x is undefined');
  return <p>All buckets</p>;
}

it('takes the place of an interface that cannot be drawn, and gives it back', async () => {
  const received: RendererErrorReport[] = [];
  answerApi({
    diagnosticsReportRendererError: async (report) => {
      received.push(report);
      return { success: true };
    },
  });
  // React logs errors that a boundary catches; this keeps the expected one out of the test output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await render(
    <AppErrorBoundary>
      <Buckets />
    </AppErrorBoundary>,
  );

  await expect.element(page.getByRole('heading', { name: 'Corvane crashed' })).toBeVisible();
  expect(received).toMatchObject([
    {
      kind: 'boundary',
      message: 'TypeError: x is undefined',
      componentStack: expect.stringContaining('at Buckets'),
    },
  ]);
  const mail = page.getByRole('link', { name: 'Email developer with crash details' }).element();
  // searchParams decodes the values, so they compare as plain text.
  const { searchParams } = new URL((mail as HTMLAnchorElement).href);
  expect(searchParams.get('subject')).toBe('Corvane crash report: TypeError');
  expect(searchParams.get('body')).toMatch(/— Component stack:\n +at Buckets/);
  await expectAccessible();

  await page.getByRole('button', { name: 'Copy email address' }).click();
  await expect.element(page.getByText('Copied')).toBeVisible();

  // The first retry renders the children while they still throw, so the crash screen has to
  // return. Only the second one, after the mending, shows them.
  await page.getByRole('button', { name: 'Try Again' }).click();
  await expect.element(page.getByRole('heading', { name: 'Corvane crashed' })).toBeVisible();
  isBroken = false;
  await page.getByRole('button', { name: 'Try Again' }).click();
  await expect.element(page.getByText('All buckets')).toBeVisible();
  vi.restoreAllMocks();
});
