/*
 * Runs the clipboard write against one in memory that records each text and reports what it then
 * holds, so that refusal, success and a mismatch can be told apart.
 */
import { expect, it } from 'vitest';
import { writeClipboardText } from './writeClipboardText.ts';

/** A clipboard that keeps what it is given, but for a text that another program replaces at once. */
function clipboard() {
  const written: string[] = [];
  const writeText = async (text: string) => {
    written.push(text);
    return text === 'contested' ? 'other' : text;
  };
  return { written, writeText };
}

// The longest text has 2 ** 20 = 1,048,576 characters and still passes; one character more is
// refused below.
it.each(['', 's3://photos', 'x'.repeat(2 ** 20)])('writes a text', async (text) => {
  const system = clipboard();
  await writeClipboardText(system as never, text);
  expect(system.written).toEqual([text]);
});

it.each(['x'.repeat(2 ** 20 + 1), 'a\0b', 5, undefined, null])(
  'refuses what is no such text',
  async (value) => {
    // The check comes before the write, so a refused value leaves the clipboard's content alone.
    const system = clipboard();
    await expect(writeClipboardText(system as never, value)).rejects.toThrow('Invalid clipboard text');
    expect(system.written).toEqual([]);
  },
);

it('says so when the clipboard holds something else', async () => {
  await expect(writeClipboardText(clipboard() as never, 'contested')).rejects.toThrow(
    'Could not verify clipboard contents. Please try copying again.',
  );
});
