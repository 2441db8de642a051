/*
 * Checks the helpers for choosing a role: what a deployment is told, which errors a choice can
 * have, how roles are searched and what a review shows. Two forms are shared, alike but for the
 * role mode, so that a difference in the result comes from the mode.
 */
import { expect, test } from 'vitest';
import { lambdaBuilderDefaults } from '../form/lambdaBuilderForm.ts';
import {
  deployRoleFields,
  existingRoleError,
  existingRoleName,
  filterExecutionRoles,
  recursionBlocksDeploy,
  roleActionLabel,
} from './roleChoice.ts';

const account = 'arn:aws:iam::123456789012:role';
/**
 * The spaces around the ARN are there to show that it is trimmed.
 */
const form = {
  ...lambdaBuilderDefaults(),
  functionName: 'thumbs',
  existingRoleArn: ` ${account}/team/shared `,
};
const chosen = { ...form, executionRoleMode: 'existing' as const };

test('a deployment is told of a new role or of the chosen one', () => {
  expect(deployRoleFields(chosen, 'x')).toEqual({ existingRoleArn: `${account}/team/shared` });
  // The proposed name equals that of the ARN, yet it stays, since the role was not chosen in the
  // picker.
  expect(deployRoleFields(form, 'shared')).toEqual({ roleName: 'shared' });
  // Somebody has chosen a role, and then a new one after all: that must not be the other's name.
  expect(deployRoleFields({ ...form, existingRoleSource: 'picker' }, 'shared')).toEqual({
    roleName: 'thumbs-role',
  });
  // Nothing follows the last slash, so the name is empty.
  expect(existingRoleName({ existingRoleArn: 'a/' })).toBe('');
});

test('only a chosen role can be wrong', () => {
  expect(existingRoleError(chosen)).toBeUndefined();
  expect(existingRoleError({ ...chosen, existingRoleArn: 'x' })).toMatch('"x" is not an IAM role ARN.');
  // The same bad ARN is ignored here because the mode asks for a new role.
  expect(existingRoleError({ ...form, existingRoleArn: 'x' })).toBeUndefined();
});

test('roles are found by any of their words', () => {
  const roles = [
    { roleName: 'thumbs', roleArn: `${account}/lambda/thumbs`, path: '/lambda/' },
    { roleName: 'scans', roleArn: `${account}/scans`, description: 'Scans uploads' },
  ];
  // Matches in spite of capitals and outer spaces. The second role has no path, which must not
  // break the search.
  expect(filterExecutionRoles(roles, ' LAMBDA ')).toEqual([roles[0]]);
  expect(filterExecutionRoles(roles, 'uploads')).toEqual([roles[1]]);
  // A blank query is trimmed to '', which every text contains.
  expect(filterExecutionRoles(roles, ' ')).toEqual(roles);
});

test('a review says what happens to the role, and whether the user has to agree to a risk', () => {
  expect(roleActionLabel({ action: 'reuse' })).toBe('Reuse');
  expect(roleActionLabel({ action: 'reuse', label: 'Reuse existing (no changes)' })).toBe(
    'Reuse existing (no changes)',
  );
  const review = { recursion: { risk: 'high' as const, reasons: [], suggestions: [] } };
  expect(recursionBlocksDeploy(review, false)).toBe(true);
  expect(recursionBlocksDeploy(review, true)).toBe(false);
  // Before there is a review, nothing blocks.
  expect(recursionBlocksDeploy(undefined, false)).toBe(false);
});
