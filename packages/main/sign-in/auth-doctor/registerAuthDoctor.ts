import { homedir } from 'node:os';
import { redactSecrets } from '@corvane/bridge/app/redaction/index.ts';
import type { EndpointConfig } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import { authDoctorRequests } from '@corvane/bridge/sign-in/authDoctor.ts';
import type { RequestRegistry } from '@corvane/shell';
import {
  inspectAwsProfile,
  listProfileNames,
  normalizeCompatibleEndpoint,
  PROFILE_KIND_LABELS,
  readAwsSharedFiles,
  type S3ClientManager,
  validateAwsProfileName,
} from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { answer } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isText, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { compatibleSession, triedServer } from './compatibleSession.ts';
import { type DiagnosisParts, diagnose } from './diagnose.ts';
import { awsProfile } from './profile.ts';
import { awsSession, type SessionParts } from './session.ts';
import type { Subject } from './subject.ts';

interface AuthDoctorParts extends Omit<SessionParts, 'clients' | 'network'>, Omit<DiagnosisParts, 'network'> {
  clients: SessionParts['clients'] & Pick<S3ClientManager, 'getEndpointConfig'>;
  network: SessionParts['network'] & DiagnosisParts['network'];
}

const mostProfiles = 500;
const longestMessage = 4000;

/** Answers why signing in fails. Nothing is changed for it. */
export function registerAuthDoctor(requests: RequestRegistry, parts: AuthDoctorParts): void {
  let isRunning = false;
  registerHandlers(
    requests,
    authDoctorRequests,
  )({
    authDoctorRun: (input) =>
      answer(
        'Auth Doctor could not run.',
        async () => {
          requireInput(!isRunning, 'Auth Doctor is already running.');
          isRunning = true;
          try {
            const { errorMessage, ...request } = checkInput(input);
            return { result: await diagnose(await chooseSubject(parts, request), parts, errorMessage) };
          } finally {
            isRunning = false;
          }
        },
        (error) => redactSecrets(messageOf(error), homedir()),
      ),

    async authDoctorListProfiles() {
      const reply = await answer('Unable to read AWS profiles', () => {
        const files = readAwsSharedFiles();
        const names = listProfileNames(files).slice(0, mostProfiles);
        return {
          profiles: names.map((name) => {
            const { kind, usesMfa } = inspectAwsProfile(files, name);
            return { name, kind, label: PROFILE_KIND_LABELS[kind], usesMfa };
          }),
        };
      });
      return reply.success ? reply : { ...reply, profiles: [] };
    },
  });
}

interface Examination {
  /** The session unless given. */
  profileName?: string | undefined;
  /** The server that is meant in place of the session. */
  endpoint?: EndpointConfig | undefined;
  mfaCode?: string | undefined;
  errorMessage?: string | undefined;
  mayAskServer: boolean;
}

function checkInput(input: unknown): Examination {
  const { target, profileName, endpoint, mfaCode, errorMessage, includeCompatibleRequest } = isRecord(input)
    ? input
    : {};
  requireInput(
    target === 'active' || target === 'profile' || target === 'server',
    'Choose what to diagnose.',
  );
  if (target === 'profile') {
    const name = validateAwsProfileName(profileName);
    requireInput(name.valid, name.valid ? '' : name.error);
  }
  const isCode = isText(mfaCode) && /^\d{6}$/.test(mfaCode);
  requireInput(mfaCode === undefined || isCode, 'MFA code must be six digits.');
  requireInput(errorMessage === undefined || isText(errorMessage), 'Invalid error message.');
  return {
    ...(target === 'profile' && { profileName: String(profileName) }),
    ...(target === 'server' && { endpoint: normalizeCompatibleEndpoint(endpoint) }),
    mfaCode,
    errorMessage: errorMessage?.slice(0, longestMessage),
    mayAskServer: includeCompatibleRequest === true,
  };
}

async function chooseSubject(
  parts: AuthDoctorParts,
  { profileName, endpoint: tried, mfaCode, mayAskServer }: Examination,
): Promise<Subject> {
  if (profileName) return await awsProfile(profileName, mfaCode);
  if (tried) return triedServer(tried);
  const endpoint = parts.clients.getEndpointConfig();
  return endpoint ? compatibleSession(parts.session, endpoint, mayAskServer) : await awsSession(parts);
}
