import type { AuthCheck } from '@corvane/bridge/sign-in/authDoctor.ts';

/** Whether the settings for certificates and proxies may help with what a check has found. */
export function isNetworkRelatedCheck({ id, status, summary }: AuthCheck): boolean {
  if (status !== 'fail' && status !== 'warn') return false;
  return /^(tls-config$|system-proxy$|reach-)/.test(id) || /certificate|proxy|tls/i.test(summary);
}
