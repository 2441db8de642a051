/*
 * Renders the notice in a browser, then rerenders it with other texts to see that each part goes
 * away when its cause does.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible } from '../../testing/index.ts';
import { PolicyRiskNotice } from './PolicyRiskNotice.tsx';

test('tells what is to be replaced and who is let in, as the policy is written', async () => {
  // The placeholders stand in the Resource, which the public access check does not read, so this
  // one text raises both notices.
  const statement = { Effect: 'Allow', Principal: '*', Action: 's3:*', Resource: 'ROLE_NAME ACCOUNT_ID' };
  const screen = await render(<PolicyRiskNotice text={JSON.stringify({ Statement: statement })} />);
  await expect
    .element(page.getByRole('status'))
    .toHaveTextContent('This policy still contains ROLE_NAME, ACCOUNT_ID. Replace them with real values;');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Statement 1 lets anyone on the internet');
  await expectAccessible();

  // This is not JSON: placeholders are found in the raw text, while the warnings need a policy
  // that parses.
  await screen.rerender(<PolicyRiskNotice text="ROLE_NAME" />);
  await expect.element(page.getByRole('status')).toHaveTextContent('contains ROLE_NAME. Replace it with');
  expect(page.getByRole('alert').query()).toBeNull();
  await screen.rerender(<PolicyRiskNotice text="{}" />);
  await expect.element(page.getByTestId('policy-risk-notice')).not.toBeInTheDocument();
});
