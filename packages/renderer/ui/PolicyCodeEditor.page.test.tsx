/*
 * Runs the lazily loaded policy editor in a browser, inside a `Suspense`. The first test holds the
 * value itself: `onChange` is a mock, so what is typed comes back as a prop only through
 * `rerender`. The second uses `Editor`, which keeps the text in state and repeats it in an
 * `output`, so the state and the editor's own text can be compared.
 */
import { Suspense, useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible } from '../testing/index.ts';
import { LazyPolicyCodeEditor } from './index.ts';

const policy = '{\n  "Version": "2012-10-17",\n  "Statement": [{ "Sid": 1, "Public": true }]\n}';

test('edits a policy, in the colours of the window’s theme', async () => {
  const onChange = vi.fn();
  // The placeholder may be gone before anybody can look for it.
  const Waiting = vi.fn(() => 'Loading editor…');
  const editor = (value: string) => (
    <Suspense fallback={<Waiting />}>
      <LazyPolicyCodeEditor className="h-40" value={value} onChange={onChange} />
    </Suspense>
  );
  const screen = await render(editor(''));
  const text = page.getByRole('textbox', { name: 'Policy document' });
  // With an empty value, the text found here is the placeholder's. `expect.element` retries, which
  // also waits for the editor to load.
  await expect.element(text).toHaveTextContent('{"Version":"2012-10-17","Statement":[]}');
  expect(Waiting).toHaveBeenCalled();
  await text.click();
  // A doubled bracket types a single `[`, as one alone would start a key code. The closing one in
  // the expected `[]` is the editor's addition.
  await userEvent.keyboard('[[');
  expect(onChange).toHaveBeenLastCalledWith('[]');

  await screen.rerender(editor(policy));
  await expect.element(page.getByText('"2012-10-17"')).toBeVisible();
  await expectAccessible();
  document.documentElement.classList.add('dark');
  onTestFinished(() => document.documentElement.classList.remove('dark'));
  await expectAccessible();
});

/** Keeps its text, and can be given another one. */
function Editor() {
  const [value, setValue] = useState('');
  return (
    <>
      <LazyPolicyCodeEditor className="h-40" value={value} onChange={setValue} />
      <button type="button" onClick={() => setValue('given')}>
        Give
      </button>
      <output>{value}</output>
    </>
  );
}

test('a text that is given to it while the user types is taken at once, and can be undone', async () => {
  await render(<Editor />);
  const text = page.getByRole('textbox', { name: 'Policy document' });
  await text.click();
  await userEvent.keyboard('typed');
  await page.getByRole('button', { name: 'Give' }).click();
  // Read once, without the retries of `expect.element`: a text that arrived late would fail here.
  expect(text.element().textContent).toBe('given');
  await text.click();
  await userEvent.keyboard('{Control>}z{/Control}');
  // The anchors matter, as a plain string would also match inside a longer text such as
  // "typedgiven".
  await expect.element(page.getByRole('status')).toHaveTextContent(/^typed$/);
  await expect.element(text).toHaveTextContent(/^typed$/);
});
