/*
 * Drives the review dialog in a real browser through the provider and the hook that screens use.
 * The helper component asks for its requests in one go and writes each answer into a paragraph, so
 * that the tests can check which answers came and in what order. The start helper renders it
 * inside another open dialog and presses the button; from there on the tests act as a user would,
 * by keyboard or mouse.
 */
import { useState } from 'react';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible } from '../../testing/index.ts';
import { Dialog, DialogContent, DialogTitle, ToastProvider } from '../../ui/index.ts';
import type { BillableOperationRequest } from '../estimator/estimate.ts';
import { useBillableOperation } from './BillableOperationContext.ts';
import { BillableOperationProvider } from './BillableOperationProvider.tsx';

/** A screen that asks for all reviews at once, and tells the answers in the order in which they come. */
function Screen({ requests }: { requests: BillableOperationRequest[] }) {
  const confirm = useBillableOperation();
  const [answers, setAnswers] = useState<string[]>([]);
  const [isBusy, setBusy] = useState(false);
  // Each call waits for its own answer. The calls share the closures of one render, so the update
  // has to build on the previous list; building on the captured one would keep just the latest
  // answer.
  const ask = async (request: BillableOperationRequest) => {
    const approved = await confirm(request);
    setAnswers((before) => [...before, approved ? 'sent' : 'declined']);
  };
  return (
    <>
      <button
        type="button"
        disabled={isBusy}
        onClick={() => {
          // Disables the button, so a key press that reaches it later cannot ask for everything
          // again. Each call runs up to its await, so all requests are queued before the first is
          // answered.
          setBusy(true);
          requests.forEach(ask);
        }}
      >
        Start
      </button>
      <p data-testid="answers">{answers.join(', ')}</p>
    </>
  );
}

/** Starts from within a dialog, as most screens do. */
async function start(...requests: BillableOperationRequest[]) {
  // The current Region given here applies to requests that name none.
  await render(
    <ToastProvider>
      <BillableOperationProvider currentRegion={() => 'eu-west-1'}>
        <Dialog open>
          <DialogContent aria-describedby={undefined}>
            <DialogTitle>Upload</DialogTitle>
            <Screen requests={requests} />
          </DialogContent>
        </Dialog>
      </BillableOperationProvider>
    </ToastProvider>,
  );
  await page.getByRole('button', { name: 'Start' }).click();
}

/**
 * Locators are looked up anew at each use, so they can be shared and defined before anything is
 * rendered.
 */
const answers = page.getByTestId('answers');
/**
 * The name tells the review apart from the "Upload" dialog that it opens over.
 */
const dialog = page.getByRole('dialog', { name: 'Cost & permission review' });
const acknowledgement = page.getByRole('checkbox', { name: 'Acknowledge estimated AWS charges' });
const proceed = page.getByRole('button', { name: 'Continue with operation' });

// Three requests wait at once and get three different answers: confirmed with Enter, dismissed
// with Escape, and confirmed with the mouse.
it('lets an action go ahead only when it is acknowledged, from the keyboard alone', async () => {
  await start({ operation: 's3-upload' }, { operation: 's3-download' }, { operation: 's3-copy' });
  await expect.element(dialog).toHaveAccessibleDescription(/^Upload to Amazon S3 — Stores/);
  await expect.element(proceed).toBeDisabled();
  // The dialog puts the focus on the checkbox when it opens, so no Tab is needed. Enter before the
  // tick must neither set it nor confirm.
  await userEvent.keyboard('{Enter}');
  await expect.element(acknowledgement).not.toBeChecked();
  await userEvent.keyboard(' ');
  await expect.element(acknowledgement).toBeChecked();
  // With the box ticked, the same key confirms. The anchored pattern proves that one answer came
  // and the other two requests still wait.
  await userEvent.keyboard('{Enter}');
  await expect.element(answers).toHaveTextContent(/^sent$/);

  // The next one is a decision of its own.
  await expect.element(dialog).toHaveAccessibleDescription(/^Download from Amazon S3/);
  // The content is keyed by the review's id, so the tick given to the first review does not carry
  // over.
  await expect.element(acknowledgement).not.toBeChecked();
  await userEvent.keyboard(' ');
  await expect.element(acknowledgement).toBeChecked();
  // Escape declines even though the box is ticked, since closing the dialog in any way answers
  // false.
  await userEvent.keyboard('{Escape}');
  await expect.element(answers).toHaveTextContent(/^sent, declined$/);

  await expect.element(dialog).toHaveAccessibleDescription(/^Copy or rewrite/);
  // Clicking the sentence ticks the box as well, which enables the button for the next click.
  await page.getByText('I reviewed the permissions').click();
  await proceed.click();
  await expect.element(answers).toHaveTextContent(/^sent, declined, sent$/);
  // With nobody waiting there is no review left, so the dialog closes.
  await expect.element(dialog).not.toBeInTheDocument();
});

it('shows what an action costs, needs and touches', async () => {
  // The empty Region falls back to the current one, which the next expectations show as eu-west-1.
  await start({
    operation: 's3-cost-scan',
    region: '',
    resource: 's3://photos',
    usage: { requestCount: 2000, cloudWatchMetrics: 3200, cloudWatchMetricPages: 2 },
    details: ['Only the bucket “photos” is read.'],
  });
  const section = (name: string) => dialog.getByRole('region', { name });
  // Text content joins neighbouring elements without spaces, hence the run-together words.
  await expect.element(dialog).toHaveTextContent('AWS Regioneu-west-1regional pricing');
  await expect.element(dialog).toHaveTextContent('Affected resources3://photos');
  // The total is rounded up once from the exact sum, not added up from the rounded lines: $0.02
  // and $0.07 would make $0.09, but it reads $0.08.
  await expect
    .element(section('Estimated AWS cost'))
    .toHaveTextContent(/up to \$0\.02one-time.*up to \$0\.07one-time.*Estimated totalup to \$0\.08/);
  await expect.element(section('Required IAM actions')).toHaveTextContent('s3:ListBucket');
  await expect.element(section('Operation scope')).toHaveTextContent('Only the bucket “photos” is read.');
  await expect.element(dialog).toHaveTextContent('Prices reviewed 2026-07-18.');
  await expect
    .element(dialog.getByRole('link', { name: 'Amazon S3 and CloudWatch pricing' }))
    .toHaveAttribute('href', 'https://aws.amazon.com/s3/pricing/');
  await expectAccessible();
});

// Covers an amount alone, an amount with a maximum, and neither. None of the requests has a
// resource or details, so the placeholder shows and the scope section is absent.
it.each<[amount: string, BillableOperationRequest]>([
  ['$0.0030usage-dependent', { operation: 's3-native-drive', region: 'us-east-1' }],
  ['$0.00–$0.02one-time', { operation: 'cloudfront-invalidation', usage: { invalidationPaths: 3 } }],
  ['Usage-dependentmonthly', { operation: 's3-inventory' }],
])('writes an amount as "%s"', async (amount, request) => {
  await start(request);
  await expect.element(dialog).toHaveTextContent(amount);
  await expect.element(dialog).toHaveTextContent('Affected resourceNot specified');
  await expect.element(dialog.getByRole('region', { name: 'Operation scope' })).not.toBeInTheDocument();
});

// The cast gets an operation past the type that the estimator does not know. The dialog never has
// to be answered: the failure itself declines the request.
it('declines what it knows no costs of, and says so', async () => {
  await start({ operation: 's3-teleport' } as unknown as BillableOperationRequest);
  await expect.element(page.getByRole('alert')).toHaveTextContent('Cost review unavailable');
  await expect.element(answers).toHaveTextContent('declined');
});
