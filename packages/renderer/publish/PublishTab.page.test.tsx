/*
 * Drives the publish tab in a browser page through its buttons and fields, while functions of the
 * test answer the API. `open` sets the answers and renders the tab, and a test passes only the
 * members it is about. The tests cover a deploy from preview to finish, a folder that is refused,
 * and the making of an environment.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { DeployPlan, PublishEnvironment } from '@corvane/bridge/publish/sites.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../connections/index.ts';
import { answerApi, expectAccessible, inWindow, review } from '../testing/index.ts';
import { PublishTab } from './PublishTab.tsx';

/**
 * Also the measure for the last test, which takes the fields it expects to be saved from here.
 */
const site: PublishEnvironment = {
  id: 'site',
  name: 'Production',
  folder: '/home/ada/dist',
  distributionId: 'E1',
  startPage: 'index.html',
  followsSyncs: true,
  domainName: 'e1.cloudfront.net',
  bucket: 'site',
  prefix: '',
  countsQueries: false,
};
/**
 * Two uploads and one deletion. The review must be told 2 objects and 2048 + 100 = 2148 bytes, as
 * the 10 bytes of the deleted file are not sent.
 */
const plan: DeployPlan = {
  planId: 'plan',
  changes: [
    { path: 'app.css', kind: 'new', size: 2048 },
    { path: 'index.html', kind: 'changed', size: 100 },
    { path: 'old.css', kind: 'gone', size: 10 },
  ],
  unchanged: 1,
  hidden: ['.env'],
  foreign: 2,
  paths: ['/', '/index.html'],
};
/**
 * Exact, because 'Deploy' would otherwise also match longer button names that contain it.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

/**
 * The answers must be set before rendering, since the tab starts to read when it mounts. `members`
 * is spread last so that it replaces the defaults.
 */
async function open(members: Partial<Api> = {}) {
  answerApi({
    zavuPublishListEnvironments: async () => ({ success: true, environments: [site] }),
    zavuPublishPlan: async () => ({ success: true, ...plan }),
    // The distribution's settings are refused here, so deploying has to work while the cache rules
    // cannot be shown.
    getDistribution: async () => ({ success: false, error: 'No right.', code: 'AccessDenied' }),
    listCloudFrontSpecialistResources: async () => ({ success: true, unavailable: [] }),
    zavuEdgeListFunctions: async () => ({ success: true, functions: [] }),
    zavuEdgeListKeyGroups: async () => ({ success: true, keyGroups: [] }),
    listDistributions: async () => ({
      success: true,
      distributions: [
        { Id: 'E1', ARN: 'arn', DomainName: 'e1.cloudfront.net', Enabled: true, Comment: 'Shop' },
      ],
    }),
    ...members,
  });
  await render(inWindow(<PublishTab />));
}

beforeEach(() => {
  // The reset also forgets earlier calls, so `lastCall` belongs to the running test. The review
  // agrees by default.
  review.mockReset().mockResolvedValue(true);
  credentialsStore.setState({ accessKeyId: 'AKIA1', endpointUrl: undefined });
});

test('a site is deployed as it was previewed, after the review of its costs', async () => {
  const deploy = vi.fn<Api['zavuPublishDeploy']>(async () => ({
    success: true,
    uploaded: 2,
    deleted: 1,
    paths: [],
  }));
  await open({ zavuPublishDeploy: deploy });
  await press('Preview changes');
  const rows = page.getByRole('list', { name: 'Changes' }).getByRole('listitem');
  await expect.element(rows.first()).toBeVisible();
  // `textContent` joins the label, the path and the size without blanks. `elements()` does not
  // wait, hence the check for the first row before it.
  expect(rows.elements().map((row) => row.textContent)).toEqual([
    'Newapp.css2.00 KB',
    'Changedindex.html100 B',
    'Deletedold.css10 B',
  ]);
  await expect.element(page.getByText(/as it is hidden/)).toHaveTextContent('.env');
  await expectAccessible();
  await press('Deploy');
  await expect.element(page.getByText('Production is deployed')).toBeVisible();
  expect(review.mock.lastCall?.[0]).toMatchObject({
    operation: 'site-deploy',
    usage: { objectCount: 2, bytes: 2148 },
  });
  expect(deploy.mock.lastCall?.[0]).toMatchObject({ planId: 'plan', confirm: true });
  // The button needs a plan with work in it, so its absence shows that the finished plan cannot be
  // deployed again from here.
  expect(page.getByRole('button', { name: 'Deploy', exact: true }).query()).toBeNull();
});

test('why a folder cannot be deployed is told, and nothing is offered', async () => {
  await open({ zavuPublishPlan: async () => ({ success: false, error: 'The folder has no index.html.' }) });
  await press('Preview changes');
  await expect.element(page.getByText('The folder has no index.html.')).toBeVisible();
  // `query()` looks once without waiting, so it must follow the message that shows the preview has
  // ended.
  expect(page.getByRole('button', { name: 'Deploy', exact: true }).query()).toBeNull();
});

test('an environment is made of a folder and a distribution', async () => {
  // Empty until `save` fills it, so the tab starts without an environment and finds one when it
  // reads the list again.
  const environments: PublishEnvironment[] = [];
  const save = vi.fn<Api['zavuPublishSaveEnvironment']>(async () => {
    environments.push(site);
    return { success: true, environments: [site] };
  });
  await open({
    zavuPublishListEnvironments: async () => ({ success: true, environments: [...environments] }),
    zavuPublishChooseFolder: async () => ({ success: true, folder: site.folder }),
    zavuPublishSaveEnvironment: save,
  });
  await press('New environment');
  await page.getByLabelText('Name', { exact: true }).fill('Production');
  await page.getByRole('combobox', { name: 'Distribution' }).click();
  await page.getByRole('option', { name: 'Shop (e1.cloudfront.net)' }).click();
  // Name and distribution are not enough: saving stays disabled until a folder is chosen.
  await expect.element(page.getByRole('button', { name: 'Save' })).toBeDisabled();
  await page.getByRole('dialog').getByRole('button', { name: 'Choose…' }).click();
  await press('Save');
  await expect.element(page.getByRole('heading', { name: 'Deploy to Production' })).toBeVisible();
  // Takes out what the form must not send. The rest still holds `startPage` and `followsSyncs`,
  // which the test never sets, so their starting values in the form are checked too.
  const { id, domainName, bucket, prefix, countsQueries, ...environment } = site;
  expect(save.mock.calls).toEqual([[{ environment }]]);
});
