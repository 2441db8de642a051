/*
 * Drives the execution role picker in a real browser page, with the bridge call that lists IAM
 * roles replaced by a mock. Each test sets the mock's answer first, then show() installs it and
 * renders Picker, which holds the form state the way a parent would. From there the tests act
 * through the radio buttons, the filter, the combobox and the ARN field, and read the outcome from
 * the ARN field or the combobox, since both follow the same form.
 */
import type { ExecutionRole } from '@corvane/bridge/lambda/executionRoles.ts';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { answerApi, choose, expectAccessible, inWindow } from '../../testing/index.ts';
import { lambdaBuilderDefaults } from '../form/lambdaBuilderForm.ts';
import { ExecutionRolePicker } from './ExecutionRolePicker.tsx';

const account = 'arn:aws:iam::123456789012:role';
/**
 * 8 + 55 = 63 characters, one below the 64 that IAM allows in a role name.
 */
const longName = `reports-${'x'.repeat(55)}`;
const roleNamed = (roleName: string, path = '/'): ExecutionRole => ({
  roleName,
  path,
  roleArn: `${account}${path}${roleName}`,
});
const list = vi.fn<typeof api.lambdaBuilderListExecutionRoles>();
const answerRoles = (roles: ExecutionRole[], truncated = false) =>
  list.mockResolvedValue({ success: true, roles, truncated });

const arnField = page.getByRole('textbox', { name: 'Role ARN' });
const roleField = page.getByRole('combobox', { name: 'Existing execution role' });

/**
 * Merges the picker's changes into its own state, so that a choice comes back as a prop; with a
 * fixed form the ARN field would stay as it was.
 */
function Picker({ warning }: { warning?: string }) {
  const [form, setForm] = useState({ ...lambdaBuilderDefaults(), region: 'eu-west-1', bucketName: 'photos' });
  return (
    <div className="@container w-200">
      <ExecutionRolePicker
        form={form}
        change={(changes) => setForm({ ...form, ...changes })}
        roleName="thumbs-role"
        warning={warning}
      />
    </div>
  );
}

async function show(warning?: string) {
  answerApi({ lambdaBuilderListExecutionRoles: list });
  await render(inWindow(<Picker {...(warning && { warning })} />));
}

test('a role is chosen by the keyboard, from a list that finds it by its words', async () => {
  const many = Array.from({ length: 448 }, (_, place) => roleNamed(`machine-${place}`));
  // 448 + 2 = 450 roles. truncated stays false, so the notice about unlisted roles is owed to
  // their number alone and goes once the filter narrows them.
  answerRoles([...many, roleNamed(longName), roleNamed('shared', '/team/')]);
  await show('Made for another function.');
  await expect.element(page.getByText(/^Corvane creates thumbs-role/)).toBeVisible();
  // Roles are asked for only once an existing role is wanted.
  expect(list).not.toHaveBeenCalled();
  // The click puts the focus on the radio group, and the arrow key then moves the choice to the
  // other option.
  await page.getByRole('radio', { name: 'Create a new role (default)' }).click();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(roleField).toHaveTextContent('Choose one of 450 role(s)…');
  await expect.element(page.getByText(/^Not every role is listed/)).toBeVisible();
  await expectAccessible();

  // Capitals find the lower-case path: the words of a role include its path, not just its name.
  await page.getByLabelText('Filter roles').fill('TEAM');
  await expect.element(page.getByText(/^Not every role is listed/)).not.toBeInTheDocument();
  // Tab leads from the filter to the combobox and Enter opens it. The one role left has the focus
  // at once, so a second Enter takes it.
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(page.getByRole('option', { name: '/team/shared' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(arnField).toHaveValue(`${account}/team/shared`);
  await expect.element(page.getByText('Made for another function.')).toBeVisible();

  await page.getByLabelText('Filter roles').fill('reports');
  await choose('Existing execution role', longName);
  await expect.element(arnField).toHaveValue(`${account}/${longName}`);
  await expect.element(arnField).toBeValid();
});

test('who may not list roles can name one, and hears what is wrong with it', async () => {
  const error = 'Corvane cannot list IAM roles (iam:ListRoles was denied). Paste the role ARN instead.';
  list.mockResolvedValue({ success: false, accessDenied: true, roles: [], error, code: 'AccessDenied' });
  await show();
  await page.getByRole('radio', { name: 'Use an existing role' }).click();
  await expect.element(page.getByText(error, { exact: true })).toBeVisible();
  await expect.element(arnField).toBeValid();
  await arnField.fill('shared');
  await expect.element(page.getByText(/^"shared" is not an IAM role ARN/)).toBeVisible();
  await expect.element(arnField).toBeInvalid();
  // Spaces around a pasted ARN do no harm.
  await arnField.fill(` ${account}/shared `);
  await expect.element(arnField).toBeValid();

  // The ARN typed above is that of the role listed now, so the combobox shows it without another
  // choice.
  answerRoles([roleNamed('shared')]);
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect.element(roleField).toHaveTextContent('shared');
});

test('each account shows its own roles', async () => {
  answerRoles([roleNamed('shared')]);
  await show();
  await page.getByRole('radio', { name: 'Use an existing role' }).click();
  await page.getByLabelText('Filter roles').fill('sha');
  // The new answer has to be in place before the profile changes, as that change is what makes the
  // picker ask again.
  answerRoles([]);
  credentialsStore.setState({ profileName: 'films' });
  await expect.element(roleField).toHaveTextContent('No roles in this account trust lambda.amazonaws.com');
  await expect.element(page.getByLabelText('Filter roles')).toHaveValue('');
});
