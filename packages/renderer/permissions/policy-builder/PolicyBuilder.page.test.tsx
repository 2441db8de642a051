/*
 * Drives the policy builder and the policy summary in a real browser page and checks both what is
 * shown and what policy text results. Two tests mount the builder in a small parent that holds the
 * text, one goes through the whole policy tab with a mocked API, and the last renders the
 * read-only summary. Sample statements from `realStatements` serve as input, so expectations such
 * as counts depend on that collection.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, choose, expectAccessible, inWindow } from '../../testing/index.ts';
import { BucketPolicyTab } from '../bucket-policy/BucketPolicyTab.tsx';
import { PolicyBuilder } from './PolicyBuilder.tsx';
import { PolicyViewSummary } from './PolicyViewSummary.tsx';
import { realStatements } from './realStatements.ts';

/**
 * The text of the latest render, readable outside React. Each render of `Tab` overwrites it.
 */
let written: string;

/**
 * Plays the parent that owns the policy text, feeding every change back to the builder as its next
 * `text`.
 */
function Tab({ before }: { before: string }) {
  const [text, setText] = useState(before);
  written = text;
  return <PolicyBuilder bucketName="films" text={text} onChange={setText} onComposing={() => {}} />;
}

const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Exact matching matters: "Principal" would otherwise also find "Principal as JSON".
 */
const field = (name: string) => page.getByLabelText(name, { exact: true });
const sid = field('Statement ID (Sid) — optional');
/** Of each element that the form shows, one that it cannot. */
const statements = [
  realStatements['CloudFront with origin access control'],
  realStatements['all but the administrators are shut out'],
  realStatements['all but reading is denied'],
  realStatements['an account and a service at once'],
];
/**
 * `Id` is there as an element the builder has no field for, to prove that it survives edits.
 */
const policy = { Version: '2012-10-17', Id: 'Policy1', Statement: statements };

test('looking changes nothing, and a new Sid only the Sid', async () => {
  await render(inWindow(<Tab before={JSON.stringify(policy)} />));
  await expectAccessible();
  await button('Edit statement').first().click();
  await button('Cancel').click();
  // Compared as strings, not parsed: the builder writes with an indent of two, so even a mere
  // rewrite of this compact text would show.
  expect(written).toBe(JSON.stringify(policy));
  for (const [index, { Sid }] of statements.entries()) {
    await button('Edit statement').nth(index).click();
    await expect.element(sid).toHaveFocus();
    await expect.element(sid).toHaveValue(Sid);
    await sid.fill(`Renamed${index}`);
    await userEvent.keyboard('{Enter}');
    await expect.element(page.getByText(`Renamed${index}`, { exact: true })).toBeVisible();
    // After saving, focus must be back on the button of the same statement, so that keyboard users
    // keep their place.
    await expect.element(button('Edit statement').nth(index)).toHaveFocus();
  }
  // Everything but the Sid must equal the original, including elements such as `NotPrincipal` that
  // the form only displays.
  const renamed = statements.map((statement, index) => ({ ...statement, Sid: `Renamed${index}` }));
  expect(JSON.parse(written)).toEqual({ ...policy, Statement: renamed });
});

test('builds a policy from nothing, and saves it once its statement is finished', async () => {
  const putBucketPolicy = vi.fn<typeof api.putBucketPolicy>().mockResolvedValue({ success: true });
  answerApi({ getBucketPolicy: async () => ({ success: true, policy: null }), putBucketPolicy });
  const nothing = () => {};
  await render(
    inWindow(<BucketPolicyTab bucketName="films" openTool={nothing} onClose={nothing} showTab={nothing} />),
  );
  await button('Builder').click();
  await expect.element(page.getByText('No statements yet.')).toBeVisible();
  await button('Add Statement').click();
  // The list has a button of the same name, hence the search within the form.
  const submit = page.getByRole('form').getByRole('button', { name: 'Add Statement' });
  await choose('Principal', 'AWS Account/ARN');
  // Submitting too early must report both faults at once and put the focus in the first faulty
  // field.
  await submit.click();
  const accounts = field('Accounts or ARNs (one per line)');
  await expect.element(accounts).toHaveFocus();
  await expect.element(accounts).toHaveAccessibleDescription('At least one is required');
  await expect.element(page.getByText('At least one action is required')).toBeVisible();
  await expectAccessible();
  await accounts.fill('123456789012');
  await page.getByRole('checkbox', { name: 'GetObject', exact: true }).click();
  // The open form holds input that is not in the policy text yet, so saving has to wait.
  await expect.element(button('Save Policy')).toBeDisabled();
  await submit.click();
  await expect.element(page.getByText('Statements (1)')).toBeVisible();
  await button('Save Policy').click();
  await expect.element(page.getByText('Policy Updated')).toBeVisible();
  // Single values are written as plain strings, not lists, and an empty Sid is left out.
  // `Resource` comes from the form's default, and `Version` is added because the policy began
  // empty.
  expect(JSON.parse(putBucketPolicy.mock.lastCall![0].policy)).toEqual({
    Version: '2012-10-17',
    Statement: [
      {
        Effect: 'Allow',
        Principal: { AWS: '123456789012' },
        Action: 's3:GetObject',
        Resource: 'arn:aws:s3:::films/*',
      },
    ],
  });
});

test('a principal that is no list is edited as JSON, and what the form does not know is named', async () => {
  const both = realStatements['an account and a service at once'];
  const denied = realStatements['all but the administrators are shut out'];
  // Two statements, so that editing or removing the first also shows that the second is left
  // alone.
  await render(inWindow(<Tab before={JSON.stringify({ ...policy, Statement: [both, denied] })} />));
  await button('Edit statement').first().click();
  const principal = field('Principal as JSON');
  // Cut off in the middle on purpose: the form must stay open and explain the parse error.
  await principal.fill('{"AWS": ');
  await button('Update Statement').click();
  await expect.element(principal).toHaveFocus();
  await expect.element(principal).toHaveAccessibleDescription(/^Invalid JSON: /);
  await principal.fill('{"CanonicalUser": "1"}');
  await button('Update Statement').click();
  await expect.element(page.getByText('{"CanonicalUser":"1"}')).toBeVisible();
  expect(JSON.parse(written).Statement).toEqual([{ ...both, Principal: { CanonicalUser: '1' } }, denied]);

  await button('Edit statement').last().click();
  await expect
    .element(page.getByRole('region', { name: 'NotPrincipal' }))
    .toHaveTextContent(/role\/admin.*This stays as it is/);
  // `query()` gives null for no match where other lookups would throw. The principal field has to
  // be replaced by the read-only element, not shown beside it.
  expect(field('Principal').query()).toBeNull();
  await expectAccessible();
  await button('Cancel').click();
  await button('Remove statement').first().click();
  await expect.element(page.getByText('Statements (1)')).toBeVisible();
  // `Statement` was a list before, so it remains one even with a single entry.
  expect(JSON.parse(written).Statement).toEqual([denied]);
});

test('tells what a policy says', async () => {
  const all = { Statement: Object.values(realStatements) };
  const { container } = await render(inWindow(<PolicyViewSummary text={JSON.stringify(all)} />));
  // The number is the size of `realStatements`; adding a sample there changes it.
  await expect.element(page.getByText('11 Statements')).toBeVisible();
  await expect.element(page.getByText('Principal: Everyone (*)').first()).toBeVisible();
  await expect.element(page.getByText('NotAction: s3:GetObject, s3:ListBucket')).toBeVisible();
  await expect.element(page.getByText('+1 more')).toBeVisible();
  await expectAccessible();
  // U+202E reverses the direction of the text after it, so a policy could look different from what
  // it says. It must not reach the page raw.
  expect(container.textContent).not.toContain('\u202e');
});
