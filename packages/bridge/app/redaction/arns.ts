/*
 * One pass finds the ARNs, sets trailing punctuation aside, masks account and resource by separate
 * rules and joins the parts again.
 */
import { splitTrailing } from './spans.ts';

const ARN = /\barn:(aws(?:-[a-z-]+)?):([A-Za-z\d-]+):([a-z\d-]*):([^:\s]*):([^\s"'`<>,;(){}]+)/g;

/** Masks account and resource in ARNs; partition, service, region and the resource's type stay readable. */
export function redactArns(text: string): string {
  return text.replace(ARN, maskArn);
}

function maskArn(
  _arn: string,
  partition: string,
  service: string,
  region: string,
  account: string,
  resource: string,
): string {
  const [body, punctuation] = splitTrailing(resource);
  // An empty account, or a word such as `aws`, stays as it is.
  const owner = /^\d{12}$/.test(account) ? '[account-id]' : account;
  // Without an account, `arn:aws:s3:::photos/a.txt` becomes `arn:aws:s3:::[bucket]/[key]`.
  const masked = service === 's3' && !account ? maskObject(body) : maskResource(body);
  return `${['arn', partition, service, region, owner, masked].join(':')}${punctuation}`;
}

function maskObject(resource: string): string {
  return resource.includes('/') ? '[bucket]/[key]' : '[bucket]';
}

function maskResource(resource: string): string {
  // Something must follow the separator: `role/admin` gives `role/[redacted]`, a lone `role/` just
  // `[redacted]`.
  const type = /^[A-Za-z][A-Za-z\d-]*[/:](?=.)/.exec(resource);
  return `${type?.[0] ?? ''}[redacted]`;
}
