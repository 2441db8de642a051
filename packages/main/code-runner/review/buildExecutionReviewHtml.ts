import { escapeHtml } from '../../text/escapeHtml.ts';
import type { ExecutionReviewContent, Fact } from './executionReview.ts';
import { countHiddenCharacters, hiddenCharacterWarning, showHiddenCharacters } from './hiddenCharacters.ts';
import { decisionAddress } from './reviewDecision.ts';

/** How the page looks: its style sheet, and its colours as CSS calls them. */
interface ReviewLook {
  styles: string;
  colorScheme: string;
}

/** The source as it is, with a tag in the place of each character that nobody would see. */
export function renderSourceHtml(source: string): string {
  return showHiddenCharacters(
    escapeHtml(source),
    (codePoint) => `<span class="hidden" title="Hidden character ${codePoint}">${codePoint}</span>`,
  );
}

/** The page of a review. It runs no script and loads nothing; its two links are the user's answer. */
export function buildExecutionReviewHtml(
  { title, summary, facts, sourceLabel, source, footnote, approveLabel }: ExecutionReviewContent,
  nonce: string,
  { styles, colorScheme }: ReviewLook,
): string {
  const hidden = countHiddenCharacters(source);
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="color-scheme" content="${colorScheme}">
<title>${escapeHtml(title)}</title>
<style>${styles}</style>
</head>
<body>
<header><span class="sign" aria-hidden="true">\u26a0\ufe0e</span><h1>${escapeHtml(summary)}</h1></header>
<main>
${facts.map((group) => `<dl>${group.map(renderFact).join('')}</dl>`).join('\n')}
${hidden ? `<p class="warning">${hiddenCharacterWarning(hidden)}</p>` : ''}
<h2>${escapeHtml(sourceLabel)}</h2>
${renderSource(source)}
<p class="footnote">${escapeHtml(footnote)}</p>
</main>
<footer>
<span class="hint">Scroll to review the full source · Esc cancels</span>
<a class="button" href="${decisionAddress(nonce, 'cancel')}" autofocus>Cancel</a>
<a class="button danger" href="${decisionAddress(nonce, 'approve')}">${escapeHtml(approveLabel)}</a>
</footer>
</body>
</html>`;
}

function renderFact({ label, value }: Fact): string {
  const values = typeof value === 'string' ? [value] : value;
  return `<dt>${escapeHtml(label)}:</dt>${values.map((each) => `<dd>${escapeHtml(each)}</dd>`).join('')}`;
}

/** In characters: of what stands in one line, a browser can lay out only so much at once. */
const longestPiece = /.{1,2000}/gsu;
const piecesInBlock = 100;
/** From so many rows on, each block is laid out only when it comes into view. */
const manyRows = 5000;

/**
 * The source with numbered lines, so that one which goes on in the next row is not taken for two. It may have a million
 * lines, or a single one of a million characters.
 */
function renderSource(source: string): string {
  const pieces = source
    .replace(/\r?\n$/, '')
    .split(/\r?\n/)
    .flatMap((line, index) =>
      (line.match(longestPiece) ?? ['']).map((text, part) => ({
        html: `<span${part ? '' : ` data-line="${index + 1}"`}>${renderSourceHtml(text)}</span>`,
        rows: Math.ceil(text.length / 100) || 1,
      })),
    );
  const blocks: string[] = [];
  let allRows = 0;
  for (let start = 0; start < pieces.length; start += piecesInBlock) {
    const block = pieces.slice(start, start + piecesInBlock);
    const rows = block.reduce((sum, piece) => sum + piece.rows, 0);
    allRows += rows;
    blocks.push(`<div style="--rows: ${rows}">${block.map(({ html }) => html).join('')}</div>`);
  }
  return `<pre${allRows > manyRows ? ' class="long"' : ''}>${blocks.join('')}</pre>`;
}
