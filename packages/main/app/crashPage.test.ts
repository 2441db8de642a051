/*
 * Builds the crash page for a reason full of characters that mean something in HTML or in
 * addresses, decodes it again, and checks the footer and the mail link.
 */
import { expect, it } from 'vitest';
import { buildCrashPageDataUrl } from './crashPage.ts';

it('shows the reason as text and puts it into the mail as it was', () => {
  const reason = `<img src=x> & "it's" 100%`;
  const address = buildCrashPageDataUrl(reason, '1.2.3');
  const page = decodeURIComponent(address.replace('data:text/html;charset=utf-8,', ''));
  expect(page).toContain('renderer: &lt;img src=x&gt; &amp; &quot;it&#39;s&quot; 100%</footer>');

  // The link is still escaped for HTML here. Only these two entities can occur in it, because
  // percent-encoding has already replaced quotes and angle brackets but leaves apostrophes alone.
  const link = /href="(mailto:[^"]+)"/.exec(page)![1]!.replaceAll('&amp;', '&').replaceAll('&#39;', "'");
  const { searchParams } = new URL(link);
  expect(searchParams.get('subject')).toBe(`Corvane crashed (renderer: ${reason})`);
  expect(searchParams.get('body')!.split('\n')).toEqual([
    'Hi Corvane team,',
    '',
    'The Corvane renderer process crashed. Details below.',
    '',
    `Reason: ${reason}`,
    `Platform: ${process.platform} ${process.arch}`,
    'App version: 1.2.3',
    '',
    'What I was doing:',
    '(your steps here)',
  ]);
});
