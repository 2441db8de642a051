/*
 * Builds the parts that sign in and keep connections, and lists the features that answer requests
 * with them. `createConnections` makes one instance of each part and hands it to the others that
 * need it, so they share the same session, network settings and CLI logins. The feature lists do
 * nothing until `register` is called with a program, and each entry then passes on the parts its
 * requests use. The program's connections must therefore be complete before a feature is
 * registered.
 */
import { homedir } from 'node:os';
import { join } from 'node:path';
import type { Shell } from '@corvane/shell';
import { findSystemProxy } from '@corvane/shell/system/systemProxy.ts';
import { onWakeUp } from '../async/onWakeUp.ts';
import { AwsCli } from '../code-runner/index.ts';
import {
  AccountClients,
  BackgroundWork,
  type BucketListener,
  createSignIn,
  emptySession,
  NetworkSettings,
  registerAwsProfiles,
  registerCompatibleEndpoints,
  registerCredentialStorageIPCHandlers,
  registerKeySignIn,
  registerNetworkSettings,
  S3ClientManager,
  SavedConnections,
  type SessionOperationBarrier,
  type WriteListener,
} from '../connections/index.ts';
import { resourcesFolder } from '../resourcesFolder.ts';
import {
  AccountService,
  AwsCliLogins,
  createIdentityCenter,
  MachineId,
  registerAuthDoctor,
  registerCliLogin,
  registerIdentityCenter,
} from '../sign-in/index.ts';
import { CancelledUploads } from '../transfers/index.ts';
import type { MainWindow } from './mainWindow.ts';
import type { Connections, Feature } from './program.ts';

/** Who hears of what is changed in buckets. */
interface Listeners {
  onBucketChanged?: BucketListener;
  writes?: WriteListener;
}

export function createConnections(
  shell: Shell,
  mainWindow: MainWindow,
  barrier: SessionOperationBarrier,
  { onBucketChanged, writes }: Listeners = {},
): Connections {
  // Handed on without its object, so `get` must work without `this`. The same goes for
  // `getMachineId` below.
  const getMainWindow = mainWindow.get;
  // The sign-in and the returned connections hold this same object. A change of session has to be
  // made in it, as a replacement would not reach those who hold this one.
  const session = emptySession();
  const network = new NetworkSettings(shell);
  const awsCli = new AwsCli({ packaged: shell.packaged, resourcesFolder });
  const cliLogins = new AwsCliLogins({ shell, awsCli, network, getMainWindow });
  const identityCenter = createIdentityCenter({ shell, network });
  const sso = identityCenter.portals;
  const saved = new SavedConnections({ shell, cli: cliLogins });
  const clients = new S3ClientManager({ network, cli: cliLogins, getMainWindow, onBucketChanged, writes });
  const accountClients = new AccountClients({ saved, sso, network, onBucketChanged });
  const { getMachineId } = new MachineId(shell);
  // Read once, when the connections are created, and undefined if the variable is not set.
  const address = process.env.CORVANE_ACCOUNT_SERVICE;
  const account = new AccountService({ shell, network, getMachineId, address });
  const work = new BackgroundWork();
  const cancelledUploads = new CancelledUploads();
  // Comes after the parts above because it takes most of them as they are, not as functions that
  // look them up later.
  const signIn = createSignIn({
    session,
    clients,
    network,
    cli: cliLogins,
    sso,
    saved,
    work,
    barrier,
    cancelledUploads,
    getAccountAuthStatus: account.getAccountAuthStatus,
  });
  // Changed network settings and a wake-up of the machine both lead to a reconnect. These are
  // registered after the sign-in is built, as their callbacks use its keeper.
  network.onNetworkSettingsChanged(() => signIn.keeper.reconnect());
  onWakeUp(() => signIn.keeper.reconnect());
  return {
    session,
    network,
    awsCli,
    cliLogins,
    identityCenter,
    saved,
    clients,
    accountClients,
    signIn,
    account,
    getMachineId,
    work,
    cancelledUploads,
  };
}

/** What is saved and set up for connections. */
export const connectionFeatures: readonly Feature[] = [
  {
    name: 'Saved credentials',
    register: ({ shell, connections }) => registerCredentialStorageIPCHandlers(shell, connections.saved),
  },
  {
    name: 'Access-key sign-in',
    register: ({ shell, connections: { session, saved, signIn } }) =>
      registerKeySignIn(shell.requests, { session, saved, signIn, keeper: signIn.keeper }),
  },
  {
    name: 'Compatible endpoints',
    register: ({ shell }) => registerCompatibleEndpoints(shell.requests),
  },
  {
    name: 'AWS profiles',
    // Both cross-profile services are read when this is registered, so they must be part of the
    // program by then. They are themselves built from the connections.
    register: ({
      shell,
      crossProfileTransfers,
      crossProfileSyncs,
      connections: { session, saved, signIn, work },
    }) =>
      registerAwsProfiles(shell.requests, {
        folder: join(homedir(), '.aws'),
        session,
        // The wrapping functions keep `saved` as `this` and ask anew at each call. `endSession`
        // and `loginWithCredentials` are passed bare, so they must work without their object.
        listStoredAccounts: () => saved.listStoredAccounts(),
        listTransfers: () => crossProfileTransfers.listJobs(),
        listSyncs: () => crossProfileSyncs.listProfiles(),
        // Names just these two, so it does not ask for other work to stop, such as the AWS CLI
        // login that is registered under its own name below.
        stopTransfers: () => work.stop(['uploads', 'folderSync']),
        endSession: signIn.endSession,
        loginWithCredentials: signIn.loginWithCredentials,
      }),
  },
  {
    name: 'Network settings',
    register: ({ shell, mainWindow, connections: { network } }) =>
      registerNetworkSettings(shell.requests, {
        network,
        dialogs: shell.dialogs,
        getMainWindow: mainWindow.get,
      }),
  },
];

/** The ways to sign in that need a browser. */
export const browserSignInFeatures: readonly Feature[] = [
  {
    name: 'IAM Identity Center',
    // What goes in as `session` is the keeper of the sign-in, not the session object that the key
    // sign-in and the AWS profiles get under that name.
    register: ({ shell, connections: { identityCenter, clients, cliLogins, signIn } }) =>
      registerIdentityCenter(shell.requests, {
        identityCenter,
        session: signIn.keeper,
        clients,
        principal: signIn.principal,
        // A function and not a value, since the state at registration would soon be out of date.
        // The AWS CLI login gets the counterpart, `isSsoPending`, so each of the two ways can tell
        // whether the other is under way.
        isCliLoginStarting: () => cliLogins.browser.isStarting,
      }),
  },
  {
    name: 'AWS CLI login',
    register({ shell, connections: { awsCli, cliLogins, identityCenter, signIn, work } }) {
      // A request that waits for its sign-in page would hold up the logout.
      work.register({ name: 'AWS CLI login', stop: () => cliLogins.browser.stop() });
      registerCliLogin(shell.requests, {
        awsCli,
        logins: cliLogins,
        session: signIn.keeper,
        system: shell.system,
        isSsoPending: () => identityCenter.deviceSignIn.isPending,
      });
    },
  },
  {
    name: 'Auth Doctor',
    // `identityCenter` is taken out of the connections and only its portals are passed, as `sso`;
    // the other parts go in unchanged. The program's text reads like "Corvane 1.0, linux x64".
    register: ({ shell, connections: { identityCenter, ...connections } }) =>
      registerAuthDoctor(shell.requests, {
        ...connections,
        sso: identityCenter.portals,
        findSystemProxy,
        program: `${shell.name} ${shell.version}, ${process.platform} ${process.arch}`,
      }),
  },
];
