import { replaceSpans, startOfRun } from './spans.ts';

/** Replaces e-mail addresses. Looks for the at sign first and reads the name backwards, so long names cost nothing. */
export function redactEmails(text: string): string {
  return replaceSpans(text, /@[A-Za-z\d.-]+/g, ({ 0: domain, index }, done) => {
    const length = domainLength(domain);
    const start = startOfRun(/[A-Za-z\d._%+-]/, text, index, done);
    if (!length || start === index) return undefined;
    return { start, end: index + length, text: '[redacted-email]' };
  });
}

/** The length up to the last top-level domain; 0 when there is none. */
function domainLength(domain: string): number {
  let length = 0;
  for (const { 0: ending, index } of domain.matchAll(/\.[A-Za-z]{2,}/g)) {
    if (index > 1) length = index + ending.length;
  }
  return length;
}
