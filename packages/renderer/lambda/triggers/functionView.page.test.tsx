import type { FunctionSettings } from '@corvane/bridge/lambda/maintenance.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import { FunctionCodeView } from './FunctionCodeView.tsx';

const functionArn = 'arn:aws:lambda:eu-west-1:123456789012:function:resize';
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

let settings: FunctionSettings;
const getDetails = vi.fn<typeof api.lambdaBuilderGetFunctionDetails>();
const getCode = vi.fn<typeof api.lambdaBuilderGetFunctionCode>();
const updateCode = vi.fn<typeof api.lambdaBuilderUpdateFunctionCode>();
const updateSettings = vi.fn<typeof api.lambdaBuilderUpdateFunctionSettings>();
const onBack = vi.fn();

const button = (name: string) => page.getByRole('button', { name, exact: true });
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
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
  expect(onBack).not.toHaveBeenCalled();
  updateCode.mockResolvedValueOnce({ success: false, error: 'Somebody was faster', code: 'SettingsChanged' });
  await button('Redeploy').click();
  await expect.element(page.getByText('Somebody was faster')).toBeVisible();
  await expect.element(editor).toHaveTextContent('export const handler = 2;');
  await button('Redeploy').click();
  await expect.element(button('Edit')).toBeVisible();
  expect(updateCode).toHaveBeenLastCalledWith({
    ...place,
    code: 'export const handler = 2;',
    revisionId: 'first',
  });
  await button('Back').click();
  await expect.poll(() => onBack.mock.calls.length).toBe(1);
});

test('sends only the settings that the user has changed', async () => {
  await show();
  await page.getByRole('tab', { name: 'Settings' }).click();
  await expect.element(page.getByText('nightly')).toBeVisible();
  await expect.element(page.getByText(/^It could not be read/)).toBeVisible();
  await expectAccessible();
  const memory = page.getByLabelText('Memory (MB)');
  await memory.fill('256');
  await page.getByLabelText('Reserved concurrency').fill('5');
  updateSettings.mockImplementation(async (change) => {
    if (change.reservedConcurrency) return { success: false, error: 'Too many' };
    settings = { ...settings, memorySize: 256, revisionId: 'second' };
    return { success: true };
  });
  await button('Save settings').click();
  await expect.element(page.getByText('Too many').first()).toBeVisible();
  expect(updateSettings.mock.calls).toEqual([
    [{ ...place, memorySize: 256, revisionId: 'first' }],
    [{ ...place, reservedConcurrency: 5 }],
  ]);
  await expect.element(memory).toHaveValue(256);
  await memory.fill('512');
  updateSettings.mockResolvedValue({ success: true });
  await button('Save settings').click();
  await expect.element(page.getByText('Function settings updated')).toBeVisible();
  expect(updateSettings.mock.calls[2]).toEqual([{ ...place, memorySize: 512, revisionId: 'second' }]);
});

test('what a trigger runs by an alias is only looked at, but for its reserved concurrency', async () => {
  await show(':live');
  await expect.element(page.getByText('resize:live')).toBeVisible();
  await expect.element(button('Edit')).toHaveAttribute('aria-disabled', 'true');
  await page.getByRole('tab', { name: 'Settings' }).click();
  await expect.element(page.getByLabelText('Memory (MB)')).toHaveAttribute('readonly');
  await expect.element(page.getByLabelText('Variable 1 value')).toBeDisabled();
  await expect.element(page.getByLabelText('Reserved concurrency')).toBeEnabled();
});

test('offers to remove the trigger only when AWS says that its function is gone', async () => {
  getDetails.mockResolvedValue({ success: false, error: 'Not allowed', code: 'AccessDeniedException' });
  await show();
  await expect.element(page.getByText('You are not allowed to read the function')).toBeVisible();
  getDetails.mockResolvedValue({ success: false, error: 'Gone', code: 'ResourceNotFoundException' });
  await button('Try again').click();
  await expect.element(button('Remove Orphaned Trigger')).toBeEnabled();
});
