import type { AuthMode } from '@corvane/bridge/connections/signIn.ts';
import type { AuthCheck, Expiry } from '@corvane/bridge/sign-in/authDoctor.ts';
import {
  type AwsServices,
  accessKeyHint,
  askCallerIdentity,
  awsClientSettings,
  getNativeSsoStatus,
  type S3ClientManager,
  type SessionCredentials,
  type SsoPortals,
} from '../../connections/index.ts';
import type { Remedy } from './credentialCauses.ts';
import { inWords } from './inWords.ts';
import { awsServers } from './reach.ts';
import { explainRefusal } from './refusal.ts';
import { credentials, identity, notAsked, type Subject, soon } from './subject.ts';

export interface SessionParts extends Pick<AwsServices, 'session' | 'network' | 'cliLogins'> {
  clients: Pick<S3ClientManager, 'getCredentialsExpiresAt'>;
  sso: Pick<SsoPortals, 'retrieveSSOTokens'>;
}

type NativeSsoStatus = ReturnType<typeof getNativeSsoStatus>;

const remedies: Record<AuthMode, Remedy> = {
  accessKey: { giveKeys: 'Sign in again with', renew: 'Sign in again with new temporary keys.' },
  sso: { giveKeys: 'Sign in again to get', renew: 'Sign in again through IAM Identity Center.' },
  cli: { giveKeys: 'Sign in again to get', renew: 'Sign in again through the browser.' },
};

/** The session at AWS. When nobody is signed in, only the way to AWS can be examined. */
export async function awsSession(parts: SessionParts): Promise<Subject> {
  // Another sign-in may take its place meanwhile.
  const session = { ...parts.session };
  const { activeAuthMode: mode, currentCredentials: keys, currentProfileName: name } = session;
  const region = keys?.region ?? 'us-east-1';
  const [s3, sts] = await Promise.all([awsServers.s3(region), awsServers.sts(region)]);
  const way = {
    target: { profileName: name },
    awsRegion: region,
    // Who signs in with access keys needs nothing of STS.
    servers: [{ url: s3 }, { url: sts, tellsIdentity: true, isOptional: !mode || mode === 'accessKey' }],
  };
  if (!mode || !keys) {
    return { ...way, label: 'No active session', isSignedOut: true, identify: async () => nobody };
  }

  const portal = mode === 'sso' ? getNativeSsoStatus(parts.sso) : null;
  // The AWS CLI renews its keys whenever they are needed.
  const expiresAt = mode === 'cli' ? 0 : parts.clients.getCredentialsExpiresAt();
  const source = describeSource(mode, keys, portal);
  const lifetime = examineLifetime(expiresAt, portal, remedies[mode]);
  const expiries = expiriesOf({
    'Session keys': expiresAt,
    'IAM Identity Center sign-in': portal?.expiresAt,
  });
  return {
    ...way,
    label: `Active session${name ? ` “${name}”` : ''} at AWS`,
    async identify(_, unreached) {
      const answer = (check: AuthCheck) => ({ checks: [source, ...lifetime, check], expiries });
      if (lifetime.some(({ status }) => status === 'fail')) return answer(notAsked('the session has ended'));
      if (unreached) return answer(notAsked(`there is no way to ${unreached}`));
      try {
        const settings = await awsClientSettings({ ...parts, session });
        const { Account: account, Arn: arn } = await askCallerIdentity(settings, soon());
        const summary = `AWS accepts the keys. They belong to the account ${account}.`;
        return { ...answer(identity({ status: 'pass', summary })), identity: { account, arn } };
      } catch (error) {
        const circumstances = {
          remedy: remedies[mode],
          way: { server: sts.host, awsRegion: region },
          hidden: [keys.accessKeyId, keys.secretAccessKey, keys.sessionToken],
        };
        return answer(identity({ status: 'fail', ...explainRefusal(error, circumstances) }));
      }
    },
  };
}

const nobody = {
  checks: [
    credentials({
      status: 'fail',
      summary: 'Nobody is signed in.',
      fix: 'Sign in, or choose an AWS profile above to examine that.',
    }),
    notAsked('nobody is signed in'),
  ],
};

function describeSource(mode: AuthMode, keys: SessionCredentials, portal: NativeSsoStatus): AuthCheck {
  const kind = keys.sessionToken ? 'Temporary access key' : 'Access key';
  const summaries: Record<AuthMode, string> = {
    accessKey: `${kind} ${accessKeyHint(keys.accessKeyId)}.`,
    sso: `IAM Identity Center${portal ? `, signed in at ${portal.startUrl}` : ''}.`,
    cli: 'Browser login of the AWS CLI, which renews its keys by itself.',
  };
  return credentials({ status: 'pass', summary: summaries[mode] });
}

/** Only what is known to end can have ended. */
function examineLifetime(expiresAt: number, portal: NativeSsoStatus, { renew: fix }: Remedy): AuthCheck[] {
  const now = Date.now();
  const check = (finding: Pick<AuthCheck, 'status' | 'summary' | 'fix'>) => [
    { id: 'expiry', label: 'Expiry', ...finding },
  ];
  if (!expiresAt) return [];
  const left = expiresAt - now;
  if (left <= 0) {
    return check({ status: 'fail', summary: `The session ended ${inWords(-left)} ago.`, fix });
  }
  const canRenew = portal && (portal.expiresAt > now || portal.hasRefreshToken);
  if (portal && !canRenew) {
    const summary = `The session ends in ${inWords(left)}, and the sign-in to its portal has ended.`;
    return check({ status: 'warn', summary, fix });
  }
  const renewal = canRenew ? ' Then it is renewed by itself.' : '';
  return check({ status: 'pass', summary: `The session holds for another ${inWords(left)}.${renewal}` });
}

/** Times are in milliseconds. */
function expiriesOf(times: Record<string, number | undefined>): Expiry[] {
  return Object.entries(times).flatMap(([label, time]) =>
    time ? [{ label, expiresAt: new Date(time).toISOString() }] : [],
  );
}
