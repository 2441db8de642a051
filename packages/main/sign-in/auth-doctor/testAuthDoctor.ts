import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  type AuthDiagnosis,
  authDoctorRequests,
  type DiagnosisRequest,
} from '@corvane/bridge/sign-in/authDoctor.ts';
import type { SystemProxy } from '@corvane/shell/system/systemProxy.ts';
import { NetworkSettings } from '../../connections/index.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { storesIn } from '../../testing/testStores.ts';
import { registerAuthDoctor } from './registerAuthDoctor.ts';

/** For tests: what the window has of Auth Doctor, over a session and the AWS files of a home folder. */
export class TestAuthDoctor extends TestSession {
  readonly api = clientOf(this.registry, authDoctorRequests);
  readonly settings: NetworkSettings;
  systemProxy: SystemProxy = {};
  readonly #home: string;

  constructor(home: string, ...signIn: ConstructorParameters<typeof TestSession>) {
    super(...signIn);
    this.#home = home;
    this.settings = new NetworkSettings(storesIn(home));
    mkdirSync(join(home, '.aws'));
    registerAuthDoctor(this.registry, {
      session: this.session,
      clients: this.clients,
      cliLogins: { createCliCredentialProvider: () => async () => signIn[0] },
      network: this.settings,
      sso: { retrieveSSOTokens: () => null },
      findSystemProxy: async () => this.systemProxy,
      program: 'Corvane 1.0',
    });
  }

  /** Writes the config file of AWS. */
  configure(text: string): void {
    writeFileSync(join(this.#home, '.aws', 'config'), text);
  }

  /** Moves the session to another Region. */
  moveTo(region: string): void {
    const { currentCredentials } = this.session;
    if (currentCredentials) this.session.currentCredentials = { ...currentCredentials, region };
  }

  async run(request: DiagnosisRequest = { target: 'active' }): Promise<AuthDiagnosis> {
    const reply = await this.api.authDoctorRun(request);
    if (!reply.success) throw new Error(reply.error);
    return reply.result;
  }
}
