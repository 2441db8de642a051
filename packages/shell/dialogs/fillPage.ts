import type { Answer } from '../windows/content.ts';
import type { ChooserContent, MessageBoxContent } from './messages.ts';

/** The dialogs' page with its colours and with all that it is to show: so it is whole when it is first painted. */
export function fillPage(
  page: Answer,
  colorScheme: string,
  content: MessageBoxContent | ChooserContent,
): Answer {
  // Nothing in a file's name may end the element that holds it.
  const data = JSON.stringify(content).replaceAll('<', '\\u003c');
  const html = page.body
    .toString()
    .replace('content="light dark"', `content="${colorScheme}"`)
    .replace('<title>', () => `<title>${content.title.replaceAll('<', '&lt;')}`)
    .replace(/(?<=<script id="content"[^>]*>)/, () => data);
  return { ...page, body: Buffer.from(html) };
}
