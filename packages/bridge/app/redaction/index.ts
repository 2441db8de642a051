export { capForRedaction, REDACT_MAX_LINE_CHARS, REDACT_MAX_TOTAL_CHARS } from './cap.ts';
export { type RedactionOptions, redactDiagnostics } from './redactDiagnostics.ts';
export { CUT_WINDOW, safeCutIndex, safeTruncate, TRUNCATED_TOKEN_MARK } from './safeTruncate.ts';
export { redactSecrets } from './secrets.ts';
