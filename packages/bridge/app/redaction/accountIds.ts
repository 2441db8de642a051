const ACCOUNT_CONTEXT_WINDOW = 64;
const ACCOUNT_ID = /(?<![\d.])\b(?:\d{12}|\d{4}-\d{4}-\d{4})\b(?!\.\d)/g;
const MASKED = '[account-id]';
const MARKERS = /\[account(?:-id)?\]/g;
/** How much of the text before a number is kept, so that a marker at the window's edge is seen whole. */
const KEPT = ACCOUNT_CONTEXT_WINDOW + MASKED.length;

const LIST = /\[account-id\][\s"',;|[\]]{1,8}$/;
const POLICY_PRINCIPAL = /["']AWS\\*["']\s*:\s*(?:\[\s*)?\\*["']$/;
const ARN_SLOT = /\barn:[a-z\d-]+:[A-Za-z\d-]*:[a-z\d-]*:$/;
const ACCOUNT_WORD = /account|owner|caller/i;

/** Masks twelve-digit numbers that stand where an account id does; any other such number stays. */
export function redactAccountIds(text: string): string {
  return text.replace(ACCOUNT_ID, accountIdMasker());
}

/** Decides from the text written so far, masked ids included, so that a second run decides the same. */
function accountIdMasker(): (id: string, at: number, text: string) => string {
  let before = '';
  let done = 0;
  return (id, at, text) => {
    before = (before + text.slice(Math.max(done, at - KEPT), at)).slice(-KEPT);
    done = at + id.length;
    const written = isAccountId(id, before, text.charAt(done)) ? MASKED : id;
    before += written;
    return written;
  };
}

function isAccountId(id: string, before: string, next: string): boolean {
  if (id.includes('-') || before.endsWith('::') || (before.endsWith(':') && next === ':')) return true;
  if (LIST.test(before) || POLICY_PRINCIPAL.test(before)) return true;
  const line = before.slice(before.lastIndexOf('\n') + 1);
  const words = line.replace(MARKERS, (marker) => ' '.repeat(marker.length)).slice(-ACCOUNT_CONTEXT_WINDOW);
  return ARN_SLOT.test(words) || ACCOUNT_WORD.test(words);
}
