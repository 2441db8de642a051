/*
 * Runs the view of one function in a browser, with its code and its settings, against faked
 * answers. Most tests play a second person who changes the function meanwhile: the fake update
 * refuses a revision that is out of date, the view reads again, and it either asks, sends again by
 * itself or gives up. What the user has typed has to outlast each refusal. The rest covers
 * functions that a trigger calls by an alias, and functions that can't be read.
 */
import type { FunctionSettings } from '@corvane/bridge/lambda/maintenance.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import { FunctionCodeView } from './FunctionCodeView.tsx';

const functionArn = 'arn:aws:lambda:eu-west-1:123456789012:function:resize';
/**
 * Updates name the function by its whole ARN, and the region is the one inside that ARN.
 */
const place = { functionName: functionArn, region: 'eu-west-1' };
const configuration = {
  functionName: 'resize',
  runtime: 'nodejs24.x',
  description: '',
  memorySize: 128,
  timeout: 3,
  lastModified: '',
  codeSize: 100,
  handler: 'index.handler',
  environment: {},
  tracingMode: '',
  architecture: 'arm64',
  role: '',
  layers: [],
  vpcSubnetIds: [],
  vpcSecurityGroupIds: [],
};
const file = { path: 'index.js', content: 'export const handler = 1;' };

/**
 * Stands for what AWS has stored. The faked reading looks it up at each call, so a test that
 * assigns it anew changes the function behind the view's back.
 */
let settings: FunctionSettings;
const getDetails = vi.fn<typeof api.lambdaBuilderGetFunctionDetails>();
const getCode = vi.fn<typeof api.lambdaBuilderGetFunctionCode>();
const updateCode = vi.fn<typeof api.lambdaBuilderUpdateFunctionCode>();
const updateSettings = vi.fn<typeof api.lambdaBuilderUpdateFunctionSettings>();
const onBack = vi.fn();

const question = page.getByRole('alertdialog');
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * The qualifier is added to the ARN as it stands, so `:live` makes the trigger call an alias.
 */
const show = (qualifier = '') =>
  render(
    inWindow(
      <>
        <QuestionHost />
        <FunctionCodeView
          bucketName="photos"
          trigger={{ id: 'mine', functionArn: functionArn + qualifier, events: ['s3:ObjectCreated:*'] }}
          onBack={onBack}
        />
      </>,
    ),
  );

beforeEach(() => {
  onBack.mockClear();
  // Built anew for each test, as tests replace it. The revision `first` is also the one that the
  // code below is read with.
  settings = {
    functionName: 'resize',
    functionArn,
    memorySize: 128,
    timeout: 3,
    environment: { SIZE: '200' },
    architecture: 'arm64',
    ephemeralStorageMb: 512,
    layers: [],
    vpc: null,
    reservedConcurrency: undefined,
    logGroup: '/aws/lambda/resize',
    revisionId: 'first',
  };
  getDetails.mockReset().mockResolvedValue({ success: true, configuration });
  getCode.mockReset().mockResolvedValue({
    success: true,
    files: [file],
    entryCount: 1,
    singleFile: true,
    revisionId: 'first',
  });
  updateCode.mockReset().mockResolvedValue({ success: true });
  updateSettings.mockReset().mockResolvedValue({ success: true });
  answerApi({
    lambdaBuilderGetFunctionDetails: getDetails,
    lambdaBuilderGetFunctionCode: getCode,
    lambdaBuilderUpdateFunctionCode: updateCode,
    lambdaBuilderGetFunctionSettings: async () => ({ success: true, settings }),
    lambdaBuilderUpdateFunctionSettings: updateSettings,
    lambdaBuilderGetFunctionTriggers: async () => ({
      success: true,
      eventBridgeRules: [{ name: 'nightly', arn: 'rule', state: 'ENABLED' }],
      eventSourceMappings: [],
      warnings: ["Couldn't check which queues and streams start it: AccessDeniedException"],
    }),
    lambdaBuilderCheckCode: async () => ({ success: true, diagnostics: [] }),
  });
});

test('edited code stays until the user discards it or it runs', async () => {
  await show();
  await button('Edit').click();
  const editor = page.getByRole('textbox', { name: 'Handler code' });
  await editor.fill('export const handler = 2;');
  await button('Back').click();
  await question.getByRole('button', { name: 'Cancel' }).click();
  // Unsaved code makes Back ask first, and Cancel keeps the view open.
  expect(onBack).not.toHaveBeenCalled();
  // Accepts a single revision and refuses the others, as AWS does once a function has changed.
  const sendFor = (known: string) =>
    updateCode.mockImplementation(async ({ revisionId }) =>
      revisionId === known
        ? { success: true }
        : { success: false, error: 'Too late', code: 'SettingsChanged' },
    );
  // The editor was opened with revision `first`, so its next sending is bound to be refused.
  sendFor('second');
  const answerCode = (content: string, revisionId: string, more: object = {}) =>
    getCode.mockResolvedValue({
      success: true,
      files: [{ ...file, content }],
      entryCount: 1,
      singleFile: true,
      revisionId,
      ...more,
    });
  // Both the content and the revision differ from what the editor began with. A new revision with
  // the same content would be sent again without a question.
  answerCode('export const handler = "theirs";', 'second');
  await button('Redeploy').click();
  await expect.element(question.getByText('export const handler = "theirs";')).toBeVisible();
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(editor).toHaveTextContent('export const handler = 2;');
  // One refused call and no second one: without consent, nothing is sent over the other code.
  expect(updateCode).toHaveBeenCalledOnce();
  // Never a single file in the place of several.
  answerCode(file.content, 'second', { singleFile: false });
  // The content equals the original here, so comparing it would find no conflict. The package now
  // has several files, though, and that has to stop the deployment before anything is compared.
  await button('Redeploy').click();
  await expect.element(page.getByText(/^Somebody else has changed this function/)).toBeVisible();
  answerCode('export const handler = "theirs";', 'second');
  await button('Redeploy').click();
  await question.getByRole('button', { name: 'Replace it' }).click();
  await expect.element(button('Edit')).toBeVisible();
  // The user's code goes out with the revision that was read after the refusal, not with the one
  // that the editor began with.
  expect(updateCode).toHaveBeenLastCalledWith({
    ...place,
    code: 'export const handler = 2;',
    revisionId: 'second',
  });
  // The deployed code is no longer unsaved, so Back leaves without asking.
  await button('Back').click();
  await expect.poll(() => onBack.mock.calls.length).toBe(1);
});

test('sends only the settings that the user has changed', async () => {
  await show();
  await page.getByRole('tab', { name: 'Settings' }).click();
  await expect.element(page.getByText('nightly')).toBeVisible();
  await expect.element(page.getByText(/^Couldn't check which queues/)).toBeVisible();
  await expect.element(page.getByText(/^It could not be read/)).toBeVisible();
  await expectAccessible();
  const memory = page.getByLabelText('Memory (MB)');
  await memory.fill('256');
  await page.getByLabelText('Reserved concurrency').fill('5');
  // Memory is accepted and moves the function to revision `second`, while the concurrency is
  // refused. One click thus ends half done.
  updateSettings.mockImplementation(async (change) => {
    if (change.reservedConcurrency) return { success: false, error: 'Too many' };
    settings = { ...settings, memorySize: 256, revisionId: 'second' };
    return { success: true };
  });
  await button('Save settings').click();
  await expect.element(page.getByText('Too many').first()).toBeVisible();
  // The settings go in two calls. Timeout, variables and storage are in neither, as nobody touched
  // them, and the concurrency goes without a revision.
  expect(updateSettings.mock.calls).toEqual([
    [{ ...place, memorySize: 256, revisionId: 'first' }],
    [{ ...place, reservedConcurrency: 5 }],
  ]);
  await expect.element(memory).toHaveValue(256);
  await memory.fill('512');
  updateSettings.mockResolvedValue({ success: true });
  await button('Save settings').click();
  await expect.element(page.getByText('Function settings updated')).toBeVisible();
  // Index 2 is the first call of the second click. It carries `second`, so the view must have read
  // the settings again after the half-done save; with `first` it would be out of date.
  expect(updateSettings.mock.calls[2]).toEqual([{ ...place, memorySize: 512, revisionId: 'second' }]);
});

test('asks before it undoes settings that others have changed, and only then', async () => {
  await show();
  await page.getByRole('tab', { name: 'Settings' }).click();
  const memory = page.getByLabelText('Memory (MB)');
  await memory.fill('256');
  await page.getByLabelText('Variable 1 value').fill('300');
  // The others changed the timeout, which the user left alone, and the variables, which the user
  // is editing too. Only the second can undo somebody's work, so it is what the question has to
  // show.
  settings = { ...settings, timeout: 60, environment: { SIZE: '200', MODE: 'fast' }, revisionId: 'second' };
  updateSettings.mockImplementation(async ({ revisionId }) =>
    revisionId === settings.revisionId
      ? { success: true }
      : { success: false, error: 'Too late', code: 'SettingsChanged' },
  );
  await button('Save settings').click();
  await expect.element(question.getByText('MODE: fast', { exact: true })).toBeVisible();
  await question.getByRole('button', { name: 'Cancel' }).click();
  // After Cancel the typed memory stays, while the untouched timeout takes over the new 60.
  await expect.element(memory).toHaveValue(256);
  await expect.element(page.getByLabelText('Timeout (s)')).toHaveValue(60);
  await button('Save settings').click();
  await question.getByRole('button', { name: 'Replace it' }).click();
  await expect.element(page.getByText('Function settings updated')).toBeVisible();
  // The variables are sent as a whole, so replacing them drops `MODE`. The timeout of 60 is not
  // part of the change and therefore survives.
  const change = { ...place, memorySize: 256, environment: { SIZE: '300' } };
  expect(updateSettings).toHaveBeenLastCalledWith({ ...change, revisionId: 'second' });

  await memory.fill('512');
  // This time the others changed nothing but the timeout, and the user nothing but the memory. The
  // two don't meet, so the refused change goes out again with no question.
  settings = { ...settings, timeout: 90, revisionId: 'third' };
  // Keeps the accepted save open until the test ends it, which leaves time to type while it runs.
  const saved = Promise.withResolvers<{ success: true }>();
  updateSettings.mockImplementation(({ revisionId }) =>
    revisionId === 'third'
      ? saved.promise
      : Promise.resolve({ success: false, error: 'Too late', code: 'SettingsChanged' }),
  );
  await button('Save settings').click();
  // The last call must be the repeated one with `third`. Typing before that would make the new
  // timeout part of the change instead of something typed during the save.
  await expect
    .poll(() => updateSettings.mock.lastCall)
    .toEqual([{ ...place, memorySize: 512, revisionId: 'third' }]);
  // What is typed meanwhile stays.
  await page.getByLabelText('Timeout (s)').fill('45');
  saved.resolve({ success: true });
  await expect.element(button('Save settings')).toBeEnabled();
  // Neither the end of the save nor the stored timeout of 90 may overwrite the 45.
  await expect.element(page.getByLabelText('Timeout (s)')).toHaveValue(45);
});

test('what a trigger runs by an alias is only looked at, but for its reserved concurrency', async () => {
  await show(':live');
  await expect.element(page.getByText('resize:live')).toBeVisible();
  await expect.element(button('Edit')).toHaveAttribute('aria-disabled', 'true');
  await page.getByRole('tab', { name: 'Settings' }).click();
  await expect.element(page.getByLabelText('Memory (MB)')).toHaveAttribute('readonly');
  await expect.element(page.getByLabelText('Variable 1 value')).toBeDisabled();
  // Reserved concurrency belongs to the function as a whole and not to a version, so an alias
  // doesn't stand in its way.
  await expect.element(page.getByLabelText('Reserved concurrency')).toBeEnabled();
});

test('offers to remove the trigger only when AWS says that its function is gone', async () => {
  // A refusal says nothing about whether the function exists. Offering to remove the trigger here
  // could take away one that still works.
  getDetails.mockResolvedValue({ success: false, error: 'Not allowed', code: 'AccessDeniedException' });
  await show();
  await expect.element(page.getByText('You are not allowed to read the function')).toBeVisible();
  getDetails.mockResolvedValue({ success: false, error: 'Gone', code: 'ResourceNotFoundException' });
  await button('Try again').click();
  await expect.element(button('Remove Orphaned Trigger')).toBeEnabled();
});
