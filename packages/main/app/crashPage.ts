/*
 * Builds the page shown after a crash as a single `data:` address, with its style and script
 * inside, so it needs nothing loaded from elsewhere. The crash reason passes through up to three
 * layers, whose order matters: it is percent-encoded into the mail link, the link is escaped as an
 * HTML attribute, and the finished page is percent-encoded as a whole. In the footer the reason is
 * escaped as plain text.
 */
import { SUPPORT_REPLY_HOURS, supportEmail } from '@corvane/bridge/app/product.ts';
import { pageOrigin } from '@corvane/shell';
import { escapeHtml } from '../text/escapeHtml.ts';

/** The interface's address; the crash page leads back to it. */
export const interfaceAddress = `${pageOrigin}/`;

/** The interface's own look, small enough to go into an address. */
const style = `
:root { color-scheme: light dark; --ink: light-dark(#172023, #e6ecec); --muted: light-dark(#526165, #9babaf); --canvas: light-dark(#eff2f2, #12171a); --surface: light-dark(#fff, #1a2124); --line: light-dark(#dae0e0, #2a3438); --line-strong: light-dark(#c0c9ca, #3d494e); --accent: light-dark(#0d6670, #62c3cc); --on-accent: light-dark(#fff, #082a2e); --warning: light-dark(#8a5200, #e5b25d); --warning-surface: light-dark(#fdf2df, #30271a); }
body { margin: 0; min-height: 100vh; box-sizing: border-box; padding: 24px; display: grid; place-content: center; justify-items: center; gap: 16px; background: var(--canvas); color: var(--ink); font: 14px/20px system-ui, sans-serif; text-align: center; }
.badge { width: 56px; height: 56px; border-radius: 50%; display: grid; place-content: center; font-size: 26px; color: var(--warning); background: var(--warning-surface); }
h1 { margin: 0 0 -8px; font-size: 20px; font-weight: 600; line-height: 28px; }
p { margin: 0; color: var(--muted); text-wrap: balance; }
body > p { max-width: 44ch; }
.card { width: min(420px, 90vw); box-sizing: border-box; padding: 16px; display: grid; gap: 12px; background: var(--surface); border: 1px solid var(--line); border-radius: 10px; }
.contact { display: flex; align-items: center; gap: 8px; text-align: left; }
.contact span { color: var(--muted); }
.contact strong { flex: 1; font-weight: 500; user-select: all; overflow-wrap: anywhere; }
button, a { font: 500 13px/20px system-ui, sans-serif; color: inherit; text-decoration: none; padding: 5px 12px; border: 1px solid var(--line-strong); border-radius: 6px; background: var(--surface); cursor: pointer; }
.mail { background: var(--accent); border-color: var(--accent); color: var(--on-accent); }
:focus-visible { outline: 2px solid var(--accent); outline-offset: 2px; }
.card p, footer { font-size: 12px; line-height: 16px; }
footer { color: var(--muted); font-family: ui-monospace, monospace; }
`;

/** Copies the selected address: the page stands outside the secure addresses that have a clipboard of their own. */
const script = `
const button = document.querySelector('button');
button.addEventListener('click', () => {
  getSelection().selectAllChildren(document.querySelector('strong'));
  if (!document.execCommand('copy')) return;
  const label = button.textContent;
  if (label === 'Copied') return;
  button.textContent = 'Copied';
  setTimeout(() => { button.textContent = label; }, 2000);
});
`;

/** The page that takes the interface's place when its process has ended, as one self-contained address. */
export function buildCrashPageDataUrl(reason: string | undefined, version: string): string {
  // An empty reason counts as none: both `''` and `undefined` become "unknown", in the footer and
  // in the mail alike.
  const cause = reason || 'unknown';
  // The style, the script and the interface's address are constants and go in as they are. The
  // reason and the version come from the caller and reach the page only through `escapeHtml`, the
  // version by way of the mail link. A further value from a caller needs the same, or its `<`
  // would start a tag.
  const page = `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Corvane crashed</title>
<style>${style}</style>
<div class="badge" aria-hidden="true">⚠</div>
<h1>Corvane crashed</h1>
<p>Sorry about that. Email the developer below and your issue will be resolved within the next ${SUPPORT_REPLY_HOURS} hours.</p>
<div class="card">
  <div class="contact"><span>Contact</span><strong>${escapeHtml(supportEmail)}</strong><button type="button">Copy</button></div>
  <a class="mail" href="${escapeHtml(mailLink(cause, version))}">✉&nbsp;Email developer with crash details</a>
  <p>We reply within ${SUPPORT_REPLY_HOURS} hours. The email is pre-filled with the crash details.</p>
</div>
<a role="button" href="${interfaceAddress}">Reload app</a>
<footer>renderer: ${escapeHtml(cause)}</footer>
<script>${script}</script>`;
  // Without the encoding, the first `#` of a colour in the style would start the address's
  // fragment and cut the page off there; `#172023` becomes `%23172023`. The charset makes the
  // warning sign and the envelope read as UTF-8.
  return `data:text/html;charset=utf-8,${encodeURIComponent(page)}`;
}

/**
 * Subject and body are encoded separately, so that an `&` or `#` in the reason stays within its
 * field: `a & b` becomes `a%20%26%20b`. The result is not yet escaped for HTML, which is left to
 * the caller.
 */
function mailLink(reason: string, version: string): string {
  // The empty entries become blank lines in the mail, each line break being encoded as `%0A`. The
  // test of this page compares the text line by line, so both change together.
  const body = [
    'Hi Corvane team,',
    '',
    'The Corvane renderer process crashed. Details below.',
    '',
    `Reason: ${reason}`,
    `Platform: ${process.platform} ${process.arch}`,
    `App version: ${version}`,
    '',
    'What I was doing:',
    '(your steps here)',
  ].join('\n');
  const subject = `Corvane crashed (renderer: ${reason})`;
  return `mailto:${supportEmail}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body)}`;
}
