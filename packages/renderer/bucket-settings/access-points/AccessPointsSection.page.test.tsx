import type { AccessPointSummary } from '@corvane/bridge/bucket-settings/accessPoints.ts';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, readOnlyProfile } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import { AccessPointsSection } from './AccessPointsSection.tsx';

/**
 * The match is exact because names overlap: "Create" is also the start of "Creating...", and
 * "Policy of guests" contains "Policy".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const question = page.getByRole('alertdialog');
const policyText = page.getByRole('textbox', { name: 'Policy JSON' });
const empty = page.getByText('No access points for this bucket.');

/**
 * The API answers look these variables up at each call. A test may therefore assign a new list
 * after `beforeEach` has run, as long as it does so before the list is read.
 */
let points: AccessPointSummary[];
let policies: Record<string, string | null>;
const createAccessPoint = vi.fn<typeof api.createAccessPoint>();
const deleteAccessPoint = vi.fn<typeof api.deleteAccessPoint>();
const putAccessPointPolicy = vi.fn<typeof api.putAccessPointPolicy>();
const deleteAccessPointPolicy = vi.fn<typeof api.deleteAccessPointPolicy>();

const pointOf = (name: string): AccessPointSummary => ({
  name,
  bucket: 'films',
  networkOrigin: 'VPC',
  alias: `${name}-s3alias`,
  accessPointArn: `arn:aws:s3:eu-west-1:123456789012:accesspoint/${name}`,
});

/** Answers as the main process does where another policy was seen than there is. */
function replace(name: string, seen: string | null, policy: string | null) {
  // Compares with the policy as it is now, not as it was when the page read it. With
  // '{"Version":"theirs"}' stored and '{"Version":"1"}' seen, nothing is written and the answer is
  // a failure.
  if (policies[name] !== seen)
    return { success: false as const, code: 'SettingsChanged', error: 'It changed elsewhere.' };
  policies[name] = policy;
  return { success: true as const };
}

beforeEach(() => {
  points = ['guests', 'press'].map(pointOf);
  policies = { guests: '{"Version":"1"}', press: null };
  // `mockReset` drops the calls of the test before, on which the `toHaveBeenCalled` checks rely.
  // It also drops the implementation, so that is set again each time.
  createAccessPoint.mockReset().mockImplementation(async ({ name }) => {
    points = [...points, pointOf(name)];
    return { success: true };
  });
  // The list is replaced, not changed in place, so an answer given earlier keeps its own entries.
  deleteAccessPoint.mockReset().mockImplementation(async ({ name }) => {
    points = points.filter((point) => point.name !== name);
    return { success: true };
  });
  putAccessPointPolicy
    .mockReset()
    .mockImplementation(async ({ name, seen, policy }) => replace(name, seen, policy));
  // Deleting is the same checked replacement with null as the new policy.
  deleteAccessPointPolicy.mockReset().mockImplementation(async ({ name, seen }) => replace(name, seen, null));
  answerApi({
    listAccessPoints: async () => ({ success: true, accessPoints: points }),
    // A point made during a test has no entry in `policies`; the undefined found there is answered
    // as null, meaning no policy.
    getAccessPointPolicy: async ({ name }) => ({ success: true, policy: policies[name] ?? null }),
    createAccessPoint,
    deleteAccessPoint,
    putAccessPointPolicy,
    deleteAccessPointPolicy,
  });
});

/**
 * `QuestionHost` is rendered beside the section because the section only asks for confirmation and
 * draws no dialog itself. Without the host, `question` would find nothing.
 */
const open = () =>
  render(
    inWindow(
      <>
        <AccessPointsSection bucketName="films" />
        <QuestionHost />
      </>,
    ),
  );

test('an access point is created as the form says', async () => {
  points = [];
  await open();
  await expect.element(empty).toBeVisible();
  await button('Create').click();
  await expect.element(empty).not.toBeInTheDocument();
  // With the form open there are two buttons named "Create": the one that opened it and, after it,
  // the one that submits. `last()` picks the latter.
  await button('Create').last().click();
  await expect.element(page.getByText('Access point name is required')).toBeVisible();
  // The spaces around the name and the VPC ID check that both are trimmed before they are sent.
  await page.getByLabelText('Name *').fill(' guests ');
  const network = page.getByLabelText('VPC ID');
  // The first has no digits at all, the second has 8 but in upper case, and the third has 9, which
  // is neither 8 nor 17.
  for (const wrong of ['vpc-', 'vpc-0123ABCD', 'vpc-012345678']) {
    await network.fill(wrong);
    await expect.element(page.getByText('VPC ID must be vpc- followed by 8 or 17')).toBeVisible();
  }
  await expectAccessible();
  await button('Create').last().click();
  expect(createAccessPoint).not.toHaveBeenCalled();
  await network.fill(' vpc-0123456789abcdef0 ');
  // The switch starts out on, so one click turns it off. That is why all four flags are expected
  // to be false below.
  await page.getByRole('switch', { name: 'Block all public access' }).click();
  await button('Create').last().click();
  await expect.element(page.getByText('Access Points (1)')).toBeVisible();
  expect(createAccessPoint).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'films',
    name: 'guests',
    vpcId: 'vpc-0123456789abcdef0',
    publicAccessBlock: {
      blockPublicAcls: false,
      blockPublicPolicy: false,
      ignorePublicAcls: false,
      restrictPublicBuckets: false,
    },
  });
});

test('one is deleted only once that was confirmed', async () => {
  await open();
  await button('Policy of guests').click();
  await expect.element(policyText).toBeVisible();
  await button('Delete access point guests').click();
  await question.getByRole('button', { name: 'Cancel' }).click();
  expect(deleteAccessPoint).not.toHaveBeenCalled();
  // Waits until the first question is gone, so that the next clicks cannot meet the dialog that is
  // closing.
  await expect.element(question).not.toBeInTheDocument();
  await button('Delete access point guests').click();
  await question.getByRole('button', { name: 'Delete access point' }).click();
  await expect.element(page.getByText('Access Points (1)')).toBeVisible();
  // The policy of the deleted point was open, and has to go away with its card.
  await expect.element(policyText).not.toBeInTheDocument();
  expect(deleteAccessPoint).toHaveBeenCalledExactlyOnceWith({ bucketName: 'films', name: 'guests' });
});

test('a policy is edited for each access point, and asks before something is lost', async () => {
  await open();
  // Anywhere on the card.
  await page.getByText('guests-s3alias').click();
  // The stored text has no spaces. The editor shows it laid out over several lines, whose text
  // reads like this once joined.
  await expect.element(policyText).toHaveTextContent('{ "Version": "1"}');
  await expect.element(button('Save Policy')).toBeDisabled();
  await expectAccessible();
  await policyText.fill('{"Version":');
  await expect.element(page.getByText(/^Invalid JSON/)).toBeVisible();
  await expect.element(button('Save Policy')).toBeDisabled();
  await policyText.fill('{"Version":"2"}');
  await button('Policy of press').click();
  await expect.element(page.getByText('Policy for: press')).toBeVisible();
  // The unsaved text of guests must not turn up under press, and must be back when guests is
  // selected again.
  await expect.element(policyText).not.toHaveTextContent('"2"');
  await button('Policy of guests').click();
  await expect.element(policyText).toHaveTextContent('{"Version":"2"}');

  // Plays a change made elsewhere. The page has still seen version 1, so the first save is refused
  // and leads to the question.
  policies.guests = '{"Version":"theirs"}';
  await button('Save Policy').click();
  await expect.element(question).toHaveTextContent('The policy of guests was changed elsewhere');
  await expect.element(question).toHaveTextContent('"theirs"');
  await question.getByRole('button', { name: 'Replace it' }).click();
  await expect.element(page.getByText('Policy updated')).toBeVisible();
  expect(policies.guests).toBe('{"Version":"2"}');

  await policyText.fill('');
  await button('Save Policy').click();
  await expect.element(question).toHaveTextContent('S3 takes no empty policy');
  // Asking alone must not delete anything yet.
  expect(policies.guests).toBe('{"Version":"2"}');
  await question.getByRole('button', { name: 'Delete policy' }).click();
  await expect.element(page.getByText('The access point has no policy now')).toBeVisible();
  expect(policies.guests).toBeNull();
  // One call was refused and one came after "Replace it". Emptying the policy went to
  // `deleteAccessPointPolicy` and does not count here.
  expect(putAccessPointPolicy).toHaveBeenCalledTimes(2);
});

test('a read-only profile shows the policies and changes nothing', async () => {
  // Added on top of the answers from `beforeEach`, so the lists and policies can still be read.
  answerApi(readOnlyProfile);
  await open();
  await expect
    .element(page.getByText('Read-only profile: changing bucket settings is disabled.'))
    .toBeVisible();
  await button('Policy of guests').click();
  await expect.element(policyText).toHaveTextContent('"Version": "1"');
  await expect.element(policyText).toHaveAttribute('aria-readonly', 'true');
  for (const name of ['Create', 'Delete access point guests', 'Save Policy'])
    await expect.element(button(name)).toBeDisabled();
});

// Each row gives the error code, its message, the endpoint of the connection and the text expected
// on the page. A failed read must not look like a bucket without access points, nor offer to
// create one.
test.each([
  ['AccessDenied', 'Access Denied', undefined, 'You are not allowed to read the access points'],
  ['UNSUPPORTED_ENDPOINT', 'Only at AWS', 'https://nas.example', 'Use it with an AWS account'],
])('%s is no empty list', async (code, error, endpointUrl, told) => {
  credentialsStore.setState({ endpointUrl });
  // The store outlives the test, so the endpoint is taken out again even when an expectation
  // fails.
  onTestFinished(() => void credentialsStore.setState({ endpointUrl: undefined }));
  answerApi({ listAccessPoints: async () => ({ success: false, code, error }) });
  await open();
  await expect.element(page.getByText(told)).toBeVisible();
  await expect.element(empty).not.toBeInTheDocument();
  await expect.element(button('Create')).not.toBeInTheDocument();
});
