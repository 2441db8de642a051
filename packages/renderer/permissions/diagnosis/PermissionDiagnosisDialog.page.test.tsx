/*
 * Runs the permission diagnosis dialog in a real browser page against a bridge whose answers the
 * tests hold back. Before each test the dialog is rendered and its first request awaited, so a
 * test starts while the diagnosis is still running. It then settles the entries of `replies` in
 * order, the first for the opening and the next for a second run, and checks what is shown, what
 * has focus and which callbacks were called.
 */
import type { Answer } from '@corvane/bridge/failure.ts';
import type { PermissionDiagnosis } from '@corvane/bridge/permissions/diagnosis.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { subscribeWindowEvent } from '../../window/index.ts';
import { PermissionDiagnosisDialog } from './PermissionDiagnosisDialog.tsx';

const denial = 'Access Denied';
/**
 * Shared base of both findings. The second overrides `authoritative` with false, which is why its
 * expected text below lacks "AWS-confirmed".
 */
const finding = {
  layer: 'IAM policy',
  severity: 'high',
  evidence: 'IAM said so.',
  authoritative: true,
} as const;
const diagnosis: PermissionDiagnosis = {
  denied: true,
  action: 's3:ListBucket',
  resource: 'arn:aws:s3:::photos',
  findings: [
    { ...finding, title: 'Denied by a policy', remediation: 'Ask your administrator.' },
    {
      ...finding,
      layer: 'Requester Pays',
      severity: 'medium',
      authoritative: false,
      title: 'You have to pay',
      remediation: 'Accept the charges.',
      help: 'request-charges',
    },
  ],
  probes: [
    { name: 'Object Ownership', status: 'denied', detail: 'AccessDenied: no' },
    { name: 'IAM policy simulation', status: 'unavailable', detail: 'It was not examined.' },
  ],
  effectiveDecision: 'explicitDeny',
  identityArn: 'arn:aws:iam::123456789012:user/ada',
  limitations: ['Not all can be seen.'],
};

type Reply = Answer<{ diagnosis: PermissionDiagnosis }>;
/**
 * One entry per request, in the order asked. Each test settles them itself, which lets it look at
 * the dialog while a request is pending.
 */
let replies: PromiseWithResolvers<Reply>[];
const onOpenChange = vi.fn();
const openTool = vi.fn();
const dialog = page.getByRole('dialog');
const button = (name: string) => dialog.getByRole('button', { name, exact: true });

beforeEach(async () => {
  replies = [];
  onOpenChange.mockReset();
  openTool.mockReset();
  answerApi({
    diagnoseS3Access() {
      const reply = Promise.withResolvers<Reply>();
      replies.push(reply);
      return reply.promise;
    },
  });
  const given = { bucketName: 'photos', currentPath: '', denial, onOpenChange, openTool };
  await render(inWindow(<PermissionDiagnosisDialog isOpen {...given} />));
  // Waits for the request, as `replies[0]!` in the tests would otherwise be undefined.
  await expect.poll(() => replies).toHaveLength(1);
});

test('tells the causes with their next steps, and what they were found by', async () => {
  await expect.element(dialog).toHaveTextContent('Determining action…s3://photos/Access Denied');
  await expect.element(dialog.getByRole('status')).toHaveTextContent('Running read-only permission probes…');
  // The first reply is still pending here, so Escape must not reach `onOpenChange`.
  await userEvent.keyboard('{Escape}');
  expect(onOpenChange).not.toHaveBeenCalled();
  await expect.element(button('Close')).toBeDisabled();

  replies[0]!.resolve({ success: true, diagnosis });
  await expect.element(dialog).toHaveTextContent('s3:ListBucketarn:aws:s3:::photosAccess Denied');
  await expect.element(dialog).toHaveTextContent('IAM: explicitDenyarn:aws:iam::123456789012:user/ada');
  // Joins all text of an item without separators, so the expected strings also fix the order of
  // title, layer, evidence and next step.
  const itemsOf = (name: string) =>
    dialog
      .getByRole('region', { name })
      .getByRole('listitem')
      .elements()
      .map(({ textContent }) => textContent);
  expect(itemsOf('Likely permission causes')).toEqual([
    'Denied by a policyIAM policyAWS-confirmedIAM said so.Next: Ask your administrator.',
    'You have to payRequester PaysIAM said so.Next: Accept the charges.Accept charges…',
  ]);
  expect(itemsOf('Permission probes')).toEqual([
    'Object OwnershipdeniedAccessDenied: no',
    'IAM policy simulationunavailableIt was not examined.',
  ]);
  await expect.element(dialog).toHaveTextContent('Not all can be seen.');
  await expectAccessible(dialog.element());
  await button('Accept charges…').click();
  expect(openTool).toHaveBeenCalledExactlyOnceWith('advanced-features', { tab: 'requesterpays' });
});

test('can be run again by the keyboard, and closed whatever comes of it', async () => {
  // A plain Error is no `RequestFailure`, so its own message must stay hidden behind the fixed
  // sentence.
  replies[0]!.reject(new Error('Something of the bridge.'));
  await expect.element(dialog.getByRole('alert')).toHaveTextContent(/^Permission diagnosis failed$/);
  await userEvent.keyboard('{Tab}{Tab}');
  await expect.element(button('Run again')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Diagnosing…')).toBeDisabled();
  await expect.element(dialog.getByRole('alert')).not.toBeInTheDocument();

  const [first] = diagnosis.findings;
  // Keeps one finding and gives it the other kind of help, so that the Auth Doctor button appears.
  const findings = [{ ...first!, help: 'auth-doctor' as const }];
  replies[1]!.resolve({ success: true, diagnosis: { ...diagnosis, findings } });
  // The button was disabled during the run, yet a keyboard user must find the focus on it
  // afterwards.
  await expect.element(button('Run again')).toHaveFocus();
  const asked = vi.fn();
  const end = subscribeWindowEvent('mirelo:open-auth-doctor', asked);
  await button('Run Auth Doctor').click();
  end();
  expect(asked).toHaveBeenCalledExactlyOnceWith({ errorMessage: denial });
  expect(onOpenChange).toHaveBeenCalledExactlyOnceWith(false);
});
