import { CancelledUploads, createTransfers, type Transfers } from '../transfers/index.ts';
import type { TestSession } from './testSession.ts';

type Services = TestSession &
  Omit<Parameters<typeof createTransfers>[0], 'cancelledUploads' | 'onCliIdentityChanged'>;

/** For tests: real uploads and downloads, for who is signed in with these keys. */
export function testTransfers(
  services: Services,
  credentials: { accessKeyId: string; secretAccessKey: string },
): Transfers {
  const transfers = createTransfers({
    ...services,
    cancelledUploads: new CancelledUploads(),
    onCliIdentityChanged() {},
  });
  services.work.register(transfers.uploads);
  giveKeys(services, credentials);
  return transfers;
}

/** Hands the keys to the thread that uploads, as a sign-in does. */
export function giveKeys(
  { clients, work }: Pick<TestSession, 'clients' | 'work'>,
  credentials: { accessKeyId: string; secretAccessKey: string },
): void {
  const endpointConfig = clients.getEndpointConfig();
  work.updateCredentials({
    credentials,
    authMode: 'accessKey',
    editIdentity: credentials.accessKeyId,
    ...(endpointConfig && { endpointConfig }),
  });
}
