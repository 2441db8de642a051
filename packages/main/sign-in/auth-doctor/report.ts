import type { AuthCheck, AuthDiagnosis } from '@corvane/bridge/sign-in/authDoctor.ts';

const verdicts: Record<AuthDiagnosis['overall'], string> = {
  healthy: 'healthy',
  warning: 'works now, but needs attention',
  failing: 'failing',
};

/** The diagnosis as a text to send to somebody who helps. */
export function writeReport(diagnosis: Omit<AuthDiagnosis, 'report'>, program: string): string {
  const { generatedAt, targetLabel, overall, checks, identity, clock, expiries, network, lastError } =
    diagnosis;
  const facts: [name: string, value: string | undefined][] = [
    ['Program', program],
    ['Time', generatedAt],
    ['Examined', targetLabel],
    ['Result', verdicts[overall]],
    ['Error to explain', lastError],
    ['Identity', identity?.arn],
    ['Clock', clock && `${clock.aheadSeconds} s ahead of the server`],
    ...expiries.map(({ label, expiresAt }): [string, string] => [label, `until ${expiresAt}`]),
    ['Network', network.sources.join(', ') || 'defaults'],
    ['Proxy', network.proxy],
    ['CA bundle', network.caBundle],
  ];
  return [
    'Auth Doctor report',
    ...facts.flatMap(([name, value]) => (value ? [`${name}: ${value}`] : [])),
    ...checks.map(writeCheck),
  ].join('\n');
}

function writeCheck({ status, label, summary, detail, fix }: AuthCheck): string {
  const more = [detail, fix && `Fix: ${fix}`].filter((line) => !!line);
  return ['', `[${status.toUpperCase()}] ${label}: ${summary}`, ...more.map((line) => `  ${line}`)].join(
    '\n',
  );
}
