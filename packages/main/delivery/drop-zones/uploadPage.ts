/*
 * Assembles the upload page as one HTML string with its script and styles inside. What the owner
 * has typed is escaped into the markup, while the signed form and the limits go in as JSON for the
 * page's script. The content security policy is derived from the same texts and the same form URL,
 * so the parts have to change together.
 */
import { hash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { DropZone } from '@corvane/bridge/delivery/dropZones.ts';
import { buildFolder } from '../../buildFolder.ts';
import { escapeHtml } from '../../text/escapeHtml.ts';
import { describeSize, describeTypes } from './describeLimits.ts';
import type { PageContent } from './pageContent.ts';
import type { Signed } from './signForm.ts';

type Look = Pick<DropZone, 'template'> & { isSecure: boolean };

/** What each look says in its own words. */
const words: Record<DropZone['template'], { drop: string; done: string; footer(look: Look): string }> = {
  minimal: { drop: 'Drop files here', done: 'All files have arrived.', footer: () => '' },
  branded: {
    drop: 'Drop your files here',
    done: 'Thank you. All files have arrived, and you can close this page.',
    footer: ({ isSecure }) =>
      `Your files go straight${isSecure ? ', over an encrypted connection,' : ''} into the storage of whoever sent you this page. Nobody else gets them.`,
  },
  friendly: {
    drop: 'Drop your files here, we take it from there',
    done: 'Wonderful, everything has arrived. Thank you!',
    footer: () => 'You need no account. Just keep this page open until all files are there.',
  },
};

/** Writes the page through which strangers upload into a zone: one file that loads nothing from elsewhere. */
export async function buildUploadPage(zone: DropZone, { form, endsAt }: Signed): Promise<string> {
  // The script and styles come from the build folder, so they must have been built before; a
  // missing file makes the whole call fail.
  const read = (name: string) => readFile(join(buildFolder, 'upload-page', name), 'utf8');
  const [script, styles] = await Promise.all([read('page.js'), read('page.css')]);
  const { maxSizeBytes, maxFiles, allowedContentTypes, template } = zone;
  // endsAt is that of the signed form, not the zone's expiresAt, since temporary keys can end it
  // sooner.
  const content: PageContent = { ...form, endsAt, maxSizeBytes, maxFiles, allowedContentTypes };
  const { origin, protocol } = new URL(form.url);
  // Everything is forbidden first, then the exceptions follow. The hashes cover the exact text
  // between the tags, so even a space added around the script or the styles below would make the
  // browser refuse them. form-action and base-uri are named because default-src doesn't extend to
  // them.
  const policy = [
    "default-src 'none'",
    `script-src '${sourceOf(script)}'`,
    `style-src '${sourceOf(styles)}'`,
    `connect-src ${origin}`,
    "form-action 'none'",
    "base-uri 'none'",
  ].join('; ');
  const title = escapeHtml(zone.displayName ?? zone.name);
  const { drop, done, footer } = words[template];
  const closing = footer({ template, isSecure: protocol === 'https:' });

  // In the JSON near the end, each opening angle bracket becomes a Unicode escape, so no value can
  // close the script element early, and parsing gives the same value back.
  return `<!doctype html>
<html lang="en" class="${template}">
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="${policy}">
<meta name="viewport" content="width=device-width, initial-scale=1">
<meta name="referrer" content="no-referrer">
<meta name="robots" content="noindex">
<meta name="color-scheme" content="light dark">
<title>${title}</title>
<style>${styles}</style>
</head>
<body>
<main>
<header>
<h1>${title}</h1>
${zone.note ? `<p class="note">${escapeHtml(zone.note)}</p>` : ''}
</header>
${describeLimits(zone, endsAt)}
<section id="ended" class="ended" role="status" hidden>
<h2>This page has expired</h2>
<p>No more files can be sent here since <time datetime="${endsAt}"></time>. Ask whoever sent you this page for a new one.</p>
</section>
<noscript><p class="ended">This page needs JavaScript to send files. Please allow it, or open the page in another browser.</p></noscript>
<label id="drop" class="drop" hidden>
<input id="choose" type="file" multiple>
<svg viewBox="0 0 24 24" aria-hidden="true"><path d="M12 16V4m0 0L7 9m5-5 5 5M4 16v3a1 1 0 0 0 1 1h14a1 1 0 0 0 1-1v-3"/></svg>
<strong>${drop}</strong>
<span class="button">Choose files</span>
</label>
<p id="notice" class="notice" role="alert"></p>
<p id="summary" class="summary" role="status" data-done="${done}"></p>
<ul id="files" class="files" aria-label="Your files"></ul>
${closing && `<footer>${closing}</footer>`}
</main>
<script id="content" type="application/json">${JSON.stringify(content).replaceAll('<', '\\u003c')}</script>
<script>${script}</script>
</body>
</html>
`;
}

const sourceOf = (text: string) => `sha256-${hash('sha256', text, 'base64')}`;

function describeLimits(zone: DropZone, endsAt: string): string {
  const { maxFiles, maxSizeBytes, allowedContentTypes: types } = zone;
  // Missing options count as true; only an explicit false hides a row.
  const { showLimits = true, showTypes = true, showExpiry = true } = zone.displayOptions ?? {};
  // The storage knows neither a number of files nor more than one type.
  const limits: [name: string, value: string][] = [];
  if (showLimits) limits.push(['Largest file', describeSize(maxSizeBytes)]);
  // No row for null or 0. The star marks what the storage doesn't check.
  if (showLimits && maxFiles) limits.push(['Files', `up to ${maxFiles}*`]);
  // A single type such as image/ is part of what signForm signs and gets no star. With image/ and
  // video/ it signs an empty beginning, which fits everything, so only the page tells them apart.
  const listed = escapeHtml(describeTypes(types)) + (types.length > 1 ? '*' : '');
  if (showTypes) limits.push(['File types', listed || 'any']);
  if (showExpiry) limits.push(['Open until', `<time datetime="${endsAt}"></time>`]);
  if (!limits.length) return '';
  const rows = limits.map(([name, value]) => `<div><dt>${name}</dt><dd>${value}</dd></div>`).join('\n');
  // Looks at the rows actually shown, so a hidden limit brings no footnote.
  const footnote = rows.includes('*</dd>') ? '<p class="footnote">* Checked by this page only</p>' : '';
  return `<dl class="limits">\n${rows}\n</dl>\n${footnote}`;
}
