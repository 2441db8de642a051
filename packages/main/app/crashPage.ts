import { supportEmail } from '@corvane/bridge/app/product.ts';

/** The interface's address; the crash page leads back to it. */
export const interfaceAddress = 'https://corvane.localhost/';

const style = `
:root { color-scheme: light dark; --text: #1d2127; --quiet: #5a626e; --page: #f6f7f9; --card: #fff; --line: #dfe3e8; --accent: #2456c7; }
@media (prefers-color-scheme: dark) {
  :root { --text: #eceef1; --quiet: #a3abb6; --page: #16181c; --card: #1e2126; --line: #33383f; --accent: #8fb0ff; }
}
body { margin: 0; min-height: 100vh; display: grid; place-content: center; justify-items: center; gap: 16px; padding: 24px; box-sizing: border-box; background: var(--page); color: var(--text); font: 14px/1.5 system-ui, sans-serif; text-align: center; }
.badge { width: 56px; height: 56px; border-radius: 50%; display: grid; place-content: center; font-size: 26px; background: color-mix(in srgb, #e5a000 18%, transparent); }
h1 { margin: 0; font-size: 20px; }
p { margin: 0; max-width: 44ch; color: var(--quiet); }
.card { width: min(420px, 90vw); box-sizing: border-box; padding: 16px; display: grid; gap: 12px; background: var(--card); border: 1px solid var(--line); border-radius: 10px; }
.contact { display: flex; align-items: center; gap: 8px; text-align: left; }
.contact span { color: var(--quiet); }
.contact strong { flex: 1; font-weight: 500; user-select: all; overflow-wrap: anywhere; }
button, .mail, .reload { font: inherit; color: inherit; text-decoration: none; padding: 6px 12px; border: 1px solid var(--line); border-radius: 6px; background: transparent; cursor: pointer; }
.mail { background: var(--accent); border-color: var(--accent); color: var(--card); }
:focus-visible { outline: 2px solid var(--accent); outline-offset: 2px; }
.card p, footer { font-size: 12px; }
footer { color: var(--quiet); font-family: ui-monospace, monospace; }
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
  const cause = reason || 'unknown';
  const page = `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Corvane crashed</title>
<style>${style}</style>
<div class="badge" aria-hidden="true">⚠</div>
<h1>Corvane crashed</h1>
<p>Sorry about that. Email the developer below and your issue will be resolved within the next 48 hours.</p>
<div class="card">
  <div class="contact"><span>Contact</span><strong>${escapeHtml(supportEmail)}</strong><button type="button">Copy</button></div>
  <a class="mail" href="${escapeHtml(mailLink(cause, version))}">✉&nbsp;Email developer with crash details</a>
  <p>We reply within 48 hours. The email is pre-filled with the crash details.</p>
</div>
<a class="reload" role="button" href="${interfaceAddress}">Reload app</a>
<footer>renderer: ${escapeHtml(cause)}</footer>
<script>${script}</script>`;
  return `data:text/html;charset=utf-8,${encodeURIComponent(page)}`;
}

function mailLink(reason: string, version: string): string {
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

const entities: Record<string, string> = {
  '<': '&lt;',
  '>': '&gt;',
  '&': '&amp;',
  '"': '&quot;',
  "'": '&#39;',
};

function escapeHtml(text: string): string {
  return text.replace(/[<>&"']/g, (character) => entities[character] ?? character);
}
