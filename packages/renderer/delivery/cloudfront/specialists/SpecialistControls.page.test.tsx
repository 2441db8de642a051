/*
 * Renders the specialist controls in a real browser page against a stubbed API and follows four
 * paths: rights missing, listing failed, resource created, staging promoted. Each test passes its
 * own API answers to `open`, works through the visible roles and texts, and then checks what
 * reached the API, the review or the change callback. The review mock and the credentials store
 * are shared, so they are set anew before each test.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { UnavailableResources } from '@corvane/bridge/delivery/specialistResources.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../../connections/index.ts';
import { answerApi, expectAccessible, inWindow, review } from '../../../testing/index.ts';
import { SpecialistControls } from './SpecialistControls.tsx';

/**
 * Only a cache policy is attached, so the other attachments are read as empty texts.
 */
const config = { DefaultCacheBehavior: { CachePolicyId: 'P1' } };
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * The default code is one that the controls count as a missing right. The label equals the
 * category, which shows where the page lowercases it.
 */
const denied = (category: UnavailableResources['category'], code = 'AccessDenied'): UnavailableResources => ({
  category,
  label: category,
  action: `cloudfront:${category}`,
  code,
  error: 'No.',
});

/**
 * `members` is spread last, so a test can replace the empty default listing as well as add calls.
 * The answers are in place before the controls that use them are rendered. What comes back is the
 * spy that receives staged configurations.
 */
async function open(members: Partial<Api> = {}) {
  const onConfigChange = vi.fn();
  answerApi({
    listCloudFrontSpecialistResources: async () => ({ success: true, unavailable: [] }),
    ...members,
  });
  await render(
    inWindow(
      <SpecialistControls
        distributionId="E1"
        config={config}
        disabled={false}
        onConfigChange={onConfigChange}
      />,
    ),
  );
  return onConfigChange;
}

beforeEach(() => {
  // The reset drops calls of earlier tests, so `lastCall` belongs to the current one; the review
  // then agrees unless a test says otherwise.
  review.mockReset().mockResolvedValue(true);
  credentialsStore.setState({ accessKeyId: 'AKIA1', endpointUrl: undefined });
});

test('who may list nothing keeps what is attached, and learns which rights are missing', async () => {
  const onConfigChange = await open({
    listCloudFrontSpecialistResources: async () => ({
      success: false,
      error: 'No.',
      unavailable: [denied('cachePolicies'), denied('realtimeLogConfigs')],
    }),
  });
  await expect
    .element(page.getByText(/^Not listed because/))
    .toHaveTextContent('cloudfront:cachePolicies (cachepolicies), cloudfront:realtimeLogConfigs');
  // Both lists were refused for want of rights, so the hint replaces the failure notice although
  // the whole request failed.
  expect(page.getByText('Specialist inventory failed').query()).toBeNull();
  await expect.element(page.getByRole('combobox', { name: 'Cache policy' })).toHaveTextContent('Current: P1');
  await expectAccessible();
  await press('Stage specialist attachments');
  // Staging without a choice keeps P1. The firewall and deployment policy are written even when
  // empty, while empty members of the behavior are left out, so `DefaultCacheBehavior` is
  // unchanged.
  expect(onConfigChange.mock.calls).toEqual([
    [{ ...config, WebACLId: '', ContinuousDeploymentPolicyId: '' }],
  ]);
});

test('a list that failed for another reason says so', async () => {
  // This reply has no `unavailable` list, so nothing can be put down to missing rights and the
  // general failure notice has to appear.
  await open({ listCloudFrontSpecialistResources: async () => ({ success: false, error: 'Too busy.' }) });
  await expect.element(page.getByRole('alert')).toHaveTextContent('Specialist inventory failedToo busy.');
});

test('a resource is made of its template after the review, and can be chosen then', async () => {
  // Stands in for the account: creating adds to it and listing copies it. 'mine' can therefore
  // only turn up among the options if the lists are read again after the creation.
  const cachePolicies: object[] = [];
  const create = vi.fn<Api['createCloudFrontSpecialistResource']>(async () => {
    cachePolicies.push({ CachePolicy: { Id: 'P2', CachePolicyConfig: { Name: 'mine' } } });
    return { success: true, resource: {}, eTag: 'V1' };
  });
  await open({
    listCloudFrontSpecialistResources: async () => ({
      success: true,
      unavailable: [],
      cachePolicies: [...cachePolicies],
    }),
    createCloudFrontSpecialistResource: create,
  });
  await page.getByRole('combobox', { name: 'CloudFront specialist resource type' }).click();
  await page.getByRole('option', { name: 'cache-policy' }).click();
  await press('Review resource');
  await press('Confirm resource creation');
  await expect.element(page.getByText('CloudFront resource created')).toBeVisible();
  expect(review.mock.lastCall?.[0]).toMatchObject({ permissions: ['cloudfront:CreateCachePolicy'] });
  expect(create.mock.lastCall?.[0]).toMatchObject({
    type: 'cache-policy',
    config: { Name: 'corvane-cache-policy', MinTTL: 0 },
    confirm: true,
  });
  await page.getByRole('combobox', { name: 'Cache policy', exact: true }).click();
  await expect.element(page.getByRole('option', { name: 'mine' })).toBeVisible();
});

test('another distribution is promoted once that was looked over, and never the same one', async () => {
  const promote = vi.fn<Api['promoteCloudFrontStagingDistribution']>(async () => ({
    success: false,
    error: 'It is not marked as staging.',
  }));
  await open({ promoteCloudFrontStagingDistribution: promote });
  const field = page.getByRole('textbox', { name: 'CloudFront staging distribution ID' });
  // E1 is the distribution being edited, so it is refused as its own staging source before
  // anything is sent.
  await field.fill('E1');
  await expect.element(page.getByRole('button', { name: 'Review promotion' })).toBeDisabled();
  await field.fill('E2');
  await press('Review promotion');
  await expect.element(page.getByText('Promote E2 to production E1.')).toBeVisible();
  await press('Confirm staging promotion');
  await expect.element(page.getByText('It is not marked as staging.')).toBeVisible();
  // Comparing all calls also proves that the failed promotion was sent once and not repeated.
  expect(promote.mock.calls).toEqual([
    [{ primaryDistributionId: 'E1', stagingDistributionId: 'E2', confirm: true }],
  ]);
});
