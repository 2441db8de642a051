/*
 * Drives the AWS CLI dialog in a real browser, with the bridge calls answered by mocks and the
 * surrounding state set directly in the stores. The stores and the mock are shared by all tests
 * here, so they are put back before each one and the dialog is then rendered closed. A test opens
 * it through the store, acts by keyboard or form fields, and checks the command preview, the
 * terminal output or the calls that reached the mock.
 */
import type { CliCommandResult } from '@corvane/bridge/code-runner/requests.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { cliDialogStore, credentialsStore, regionStore } from '../../connections/index.ts';
import { answerApi, choose, expectAccessible, inWindow } from '../../testing/index.ts';
import { cliRunsStore } from './cliRunsStore.ts';
import { LazyAwsCliTerminalDialog } from './LazyAwsCliTerminalDialog.tsx';

const execute = vi.fn<typeof api.executeCLICommand>();
/**
 * Locators search the page only when they are used, so they can be defined before anything is
 * rendered.
 */
const command = page.getByRole('textbox', { name: 'Command Preview' });
const printed = page.getByRole('region', { name: 'Terminal Output' });
const runButton = page.getByRole('button', { name: 'Run Command' });
const field = (name: string) => page.getByRole('textbox', { name });
const { openCLI, closeCLI } = cliDialogStore.getState();

beforeEach(async () => {
  // The reset also drops one-time answers that an earlier test left unused.
  execute.mockReset().mockResolvedValue({ success: true, output: 'photos\n' });
  answerApi({
    executeCLICommand: execute,
    // Only `films` lies in another region, which shows whether a written command follows the
    // chosen bucket.
    getBucketRegion: async ({ bucketName }) => ({
      success: true,
      region: bucketName === 'films' ? 'eu-north-1' : 'eu-west-1',
    }),
  });
  regionStore.setState({ region: 'eu-west-1' });
  // This region differs from the one in `regionStore` and from those of the buckets, so an
  // assertion can tell which source was used.
  credentialsStore.setState({
    profileName: 'work',
    endpointUrl: undefined,
    region: 'us-west-2',
    buckets: ['photos', 'films'],
  });
  cliRunsStore.getState().clear();
  closeCLI();
  await render(inWindow(<LazyAwsCliTerminalDialog contextBucket="photos" contextPrefix="2026/" />));
});

test('runs what it was opened with, and keeps what came of it when it is closed', async () => {
  openCLI('aws s3 ls');
  await expect.element(command).toHaveTextContent('aws s3 ls');
  await expect.element(command).toHaveFocus();
  // Held open by hand, so that the command is still running while the test presses the keys again
  // and closes the dialog.
  const answer = Promise.withResolvers<CliCommandResult>();
  execute.mockReturnValueOnce(answer.promise);
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.element(printed).toHaveTextContent('Executing...');
  // A second press during a run must not start another; the single recorded call below proves it.
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await page.getByRole('button', { name: 'Close' }).first().click();
  await expect.element(command).not.toBeInTheDocument();
  answer.resolve({ success: false, output: 'Completed 1\rfirst line', error: 'Access Denied' });
  // The result arrives with the dialog already gone, so the failure has to be announced outside
  // it.
  await expect.element(page.getByText('Command Failed')).toBeVisible();
  expect(execute.mock.calls).toEqual([[{ command: 'aws s3 ls', region: 'us-west-2' }]]);

  openCLI();
  await expect.element(command).toHaveTextContent('Enter AWS CLI command...');
  await expect.element(runButton).toBeDisabled();
  await expect.element(printed).toHaveTextContent(/aws s3 ls.*first line\s*Access Denied/);
  await expectAccessible();

  // Switching to another profile must clear the output, which belongs to the earlier one.
  credentialsStore.setState({ profileName: 'private' });
  await expect.element(printed).toHaveTextContent('Ready to execute commands...');
});

test('writes commands from templates, about where the user is', async () => {
  openCLI();
  await choose('Operation Template', 'List Objects');
  await expect.element(command).toHaveTextContent(/^aws s3 ls s3:\/\/photos\/2026\/ --region eu-west-1$/);
  await field('bucketName *').fill('films');
  // The prefix stays while bucket and region change together.
  await expect.element(command).toHaveTextContent('aws s3 ls s3://films/2026/ --region eu-north-1');

  await choose('Operation Template', 'Upload File');
  await expect.element(command).toHaveTextContent('# Fill in required parameters: localFile, s3Key');
  await expect.element(runButton).toBeDisabled();
  await field('localFile *').fill('a.jpg');
  await field('s3Key *').fill("it's.jpg");
  await expect.element(runButton).toBeEnabled();
  // Text typed by hand lasts only until a template field changes, which writes the command anew.
  await command.fill('aws s3 ls');
  await field('acl (optional)').fill('private');
  // A single-quoted shell string cannot contain an apostrophe, so the quote is closed, the
  // apostrophe is put in double quotes and a new quote is opened.
  const written = `aws s3 cp "a.jpg" 's3://photos/it'"'"'s.jpg' --region eu-west-1 --acl private`;
  await expect.element(command).toHaveTextContent(written);
  // Leaving the templates keeps the last command as a starting point.
  await choose('Operation Template', 'Custom Command');
  await expect.element(command).toHaveTextContent(written);

  await choose('Operation Template', 'Delete Bucket');
  await page.getByRole('checkbox', { name: 'force (optional)' }).click();
  await expect.element(command).toHaveTextContent('aws s3 rb s3://photos --region eu-west-1 --force');
  await choose('Operation Template', 'Get Object Metadata');
  await field('s3Key *').fill('file:///etc/passwd');
  await expect
    .element(command)
    .toHaveTextContent(
      '# Error generating command: The AWS CLI takes "file:///etc/passwd" for a file on this',
    );
  await expect.element(runButton).toBeDisabled();
  await choose('Operation Template', 'List Buckets');
  await expect.element(command).toHaveTextContent('aws s3 ls --region eu-west-1');
  await expectAccessible();
});

test('says on a server of another kind that it needs AWS', async () => {
  credentialsStore.setState({ endpointUrl: 'https://storage.example' });
  openCLI('aws s3 ls');
  await expect.element(page.getByText('The AWS CLI needs AWS')).toBeVisible();
  await expect.element(runButton).not.toBeInTheDocument();
});

test('shows long outputs and long lines whole', async () => {
  // 10,000 short lines make 70,000 characters, followed by a single line of 50,000, so both many
  // lines and one very long line are covered.
  const output = `${'a line\n'.repeat(10_000)}${'0123456789'.repeat(5000)}\n\nthe end`;
  execute.mockResolvedValueOnce({ success: true, output });
  openCLI();
  await expect.element(printed).toBeVisible();
  await cliRunsStore.getState().run('aws s3 ls');
  await expect.element(page.getByText(/the end$/)).toBeVisible();
  // Breaks are removed on both sides, so the comparison does not depend on how the dialog renders
  // them.
  const withoutBreaks = (text: string | null) => text?.replaceAll('\n', '');
  await expect.poll(() => withoutBreaks(printed.element().textContent)).toContain(withoutBreaks(output));
});
