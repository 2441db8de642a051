import { EventEmitter } from 'node:events';
import { programRequests } from '@corvane/bridge/app/requests.ts';
import { type LeftWork, leftWorkEvents } from '@corvane/bridge/connections/leftWork.ts';
import type { Shell } from '@corvane/shell';
import { registerAgents } from '../agents/index.ts';
import { registerAwsAuditIPCHandlers } from '../aws-audit/index.ts';
import { registerBucketSettings } from '../bucket-settings/index.ts';
import { ExecutionReviews, fixPath, getPythonPath, registerCodeRunner } from '../code-runner/index.ts';
import {
  environmentKeys,
  hardenDefaultTrustStore,
  LeftWorks,
  registerLeftWork,
  requestsUnderWay,
  SessionOperationBarrier,
} from '../connections/index.ts';
import {
  registerCatalog,
  registerCosts,
  registerLakehouse,
  registerQueries,
  registerS3QueryIPCHandlers,
  registerTables,
} from '../cost/index.ts';
import {
  registerCrossProfileSyncIPCHandlers,
  registerCrossProfileTransferIPCHandlers,
} from '../cross-profile/index.ts';
import { registerCloudFront, registerDropZones, registerShares, ShareRegistry } from '../delivery/index.ts';
import { registerEditInPlace, registerLocalObjectProxy } from '../edit-in-place/index.ts';
import { registerFolderSync } from '../folder-sync/index.ts';
import { registerHistory } from '../history/index.ts';
import { registerLambda } from '../lambda/index.ts';
import {
  findLifecycleIndex,
  InventoryDb,
  registerLocalIndex,
  registerPrivateSearchIPCHandlers,
  searchFreshLocalIndex,
} from '../local-index/index.ts';
import { registerMoneyLeaksIPCHandlers } from '../money-leaks/index.ts';
import { registerMountedDrive } from '../mounted-drive/index.ts';
import { registerNativeDrives } from '../native-drive/index.ts';
import { registerBuckets, registerObjects, registerPrefixMoveIPCHandlers } from '../objects/index.ts';
import { registerAccessGrants, registerPermissions } from '../permissions/index.ts';
import { PublishRecords, registerPublish } from '../publish/index.ts';
import { push, registerHandlers } from '../requests/bridge.ts';
import { resourcesFolder } from '../resourcesFolder.ts';
import { PiiScannerDb, registerSecurityScan } from '../security-scan/index.ts';
import { cliEnvironment } from '../sign-in/index.ts';
import { createTransfers, registerTransfers, TransferJournal } from '../transfers/index.ts';
import { ChosenFolders, registerTwoPanes } from '../two-panes/index.ts';
import { registerVault } from '../vault/index.ts';
import {
  createSavedProfileGuard,
  createWorkbench,
  installGlobalMutationGuard,
  isReadOnly,
  mayChange,
  RecentWrites,
  registerAuditLog,
  registerKnowledgeBases,
  registerProfileGuard,
  registerUndo,
  registerVectors,
} from '../workbench/index.ts';
import { browserSignInFeatures, connectionFeatures, createConnections } from './connections.ts';
import { createCrossProfile } from './crossProfile.ts';
import { registerDeepLinks } from './deep-links/registerDeepLinks.ts';
import type { CrashGuard } from './diagnostics/crashGuard.ts';
import { registerDiagnosticsIPCHandlers } from './diagnostics/registerDiagnostics.ts';
import { ExitCoordinator } from './exit/exitCoordinator.ts';
import { askAboutUnsavedEdits } from './exit/unsavedEdits.ts';
import { openExternalLink } from './externalLinks.ts';
import { installTrustedIpcGuard } from './ipcSecurity.ts';
import { registerLogout } from './logout.ts';
import type { MainWindow } from './mainWindow.ts';
import type { Feature, Program } from './program.ts';
import { refuseUnanswered } from './refuseUnanswered.ts';
import { saveTextFile } from './saveTextFile.ts';
import { TrayService } from './tray/trayService.ts';
import { registerUpdates } from './updates/registerUpdates.ts';
import { recordVersion } from './versionRecord.ts';
import { writeClipboardText } from './writeClipboardText.ts';

/** The features in the order in which they are made ready. */
const features: readonly Feature[] = [
  { name: 'Version record', register: ({ shell }) => recordVersion(shell) },
  {
    name: 'Program',
    register: ({ shell, connections, mainWindow }) =>
      registerHandlers(
        shell.requests,
        programRequests,
      )({
        getAppVersion: () => shell.version,
        openExternalLink: (address) =>
          openExternalLink(shell.system, address, connections.clients.getEndpointConfig()?.endpoint),
        tellOfUnsavedEdits: askAboutUnsavedEdits(connections.work),
        saveTextFile: (input) => saveTextFile(shell.dialogs, mainWindow.get(), input),
        writeClipboardText: (text) => writeClipboardText(shell.clipboard, text),
      }),
  },
  {
    name: 'Deep links',
    register: ({ shell, connections }) =>
      registerDeepLinks(shell, { ...connections, identity: connections.signIn.identity }),
  },
  { name: 'Logout', register: registerLogout },
  ...connectionFeatures,
  {
    name: 'Diagnostics',
    register: ({ shell, mainWindow, crashGuard, connections: { session, clients, saved } }) =>
      registerDiagnosticsIPCHandlers({
        shell,
        crashGuard,
        getMainWindow: mainWindow.get,
        getSession: () => ({
          authMode: session.activeAuthMode,
          compatibleEndpoint: clients.getEndpointConfig() !== null,
        }),
        getProfileCount: () => saved.listStoredAccounts().length,
        getCustomEndpoints: () => [
          ...saved.listStoredAccounts().map(({ endpointUrl }) => endpointUrl),
          clients.getEndpointConfig()?.endpoint,
        ],
      }),
  },
  ...browserSignInFeatures,
  {
    name: 'Objects',
    register: ({ shell, mainWindow, shares, connections: { session, clients, signIn, work } }) =>
      registerObjects(shell.requests, {
        session,
        clients,
        work,
        shares,
        identity: signIn.identity,
        getMainWindow: mainWindow.get,
      }),
  },
  {
    name: 'Buckets',
    register: ({ shell, mainWindow, inventoryDb, connections }) =>
      registerBuckets(shell.requests, {
        ...connections,
        searchLocalIndex: (...search) => searchFreshLocalIndex(inventoryDb, ...search),
        identity: connections.signIn.identity,
        dialogs: shell.dialogs,
        getMainWindow: mainWindow.get,
      }),
  },
  {
    name: 'Folder moves',
    register: ({ shell, mainWindow, workbench, connections }) =>
      registerPrefixMoveIPCHandlers(shell.requests, {
        ...connections,
        mayChange: () => !isReadOnly(workbench),
        shell,
        identity: connections.signIn.identity,
        getMainWindow: mainWindow.get,
      }),
  },
  {
    name: 'Shares',
    register: ({ shell, shares, connections: { signIn } }) =>
      registerShares(shell.requests, {
        shares,
        identity: signIn.identity,
      }),
  },
  {
    name: 'Drop zones',
    register: ({ shell, mainWindow, connections: { clients, signIn } }) =>
      registerDropZones(shell.requests, {
        shell,
        clients,
        identity: signIn.identity,
        getMainWindow: mainWindow.get,
      }),
  },
  {
    name: 'Transfers',
    register: ({ shell, mainWindow, transferJournal, transfers, connections }) =>
      registerTransfers({
        ...connections,
        shell,
        transferJournal,
        transfers,
        identity: connections.signIn.identity,
        getMainWindow: mainWindow.get,
      }),
  },
  {
    name: 'Two panes',
    register: ({ shell, mainWindow, transfers, chosenFolders, connections }) =>
      registerTwoPanes(shell.requests, {
        ...connections,
        shell,
        folders: chosenFolders,
        transfers,
        identity: connections.signIn.identity,
        getMainWindow: mainWindow.get,
      }),
  },
  {
    name: 'Folder sync',
    register: ({
      shell,
      mainWindow,
      tray,
      transferJournal,
      transfers,
      workbench,
      syncedChanges,
      connections,
    }) =>
      registerFolderSync(shell.requests, {
        ...connections,
        onObjectsChanged: (change) => syncedChanges.emit('changed', change),
        shell,
        status: tray,
        transferJournal,
        transfers,
        workbench,
        identity: connections.signIn.identity,
        getMainWindow: mainWindow.get,
      }),
  },
  {
    name: 'Transfers between accounts',
    register: ({ shell, crossProfileTransfers, connections: { work } }) =>
      registerCrossProfileTransferIPCHandlers(shell.requests, { transfers: crossProfileTransfers, work }),
  },
  {
    name: 'Syncs between accounts',
    register: ({ shell, crossProfileSyncs, connections: { work } }) =>
      registerCrossProfileSyncIPCHandlers(shell.requests, { syncs: crossProfileSyncs, work }),
  },
  {
    name: 'Mounted drives',
    register: ({ shell, mainWindow, transfers, workbench, connections }) =>
      registerMountedDrive({
        ...connections,
        shell,
        transfers,
        workbench,
        rclone: { packaged: shell.packaged, resourcesFolder },
        identity: connections.signIn.identity,
        getMainWindow: mainWindow.get,
      }),
  },
  {
    name: 'Local object proxy',
    register: ({ shell, connections: { clients, signIn, work } }) =>
      registerLocalObjectProxy(shell.requests, { clients, identity: signIn.identity, work }),
  },
  {
    name: 'Edit in place',
    register({ shell, mainWindow, transferJournal, transfers, workbench, connections }) {
      registerEditInPlace(shell.requests, {
        ...connections,
        shell,
        transferJournal,
        transfers,
        workbench,
        identity: connections.signIn.identity,
        getMainWindow: mainWindow.get,
      });
    },
  },
  {
    name: 'Drives in Finder and Explorer',
    register: ({ shell, transfers, workbench, connections }) =>
      registerNativeDrives({
        ...connections,
        shell,
        transfers,
        workbench,
        identity: connections.signIn.identity,
      }),
  },
  {
    name: 'Bucket settings',
    register: ({ shell, transferJournal, inventoryDb, connections }) =>
      registerBucketSettings(shell.requests, {
        ...connections,
        identity: connections.signIn.identity,
        transferJournal,
        findLifecycleIndex: (bucketName) =>
          connections.clients.getEndpointConfig() ? undefined : findLifecycleIndex(inventoryDb, bucketName),
      }),
  },
  {
    name: 'History',
    register: ({ shell, connections }) =>
      registerHistory(shell.requests, { ...connections, identity: connections.signIn.identity }),
  },
  {
    name: 'Permissions',
    register: ({ shell, connections }) =>
      registerPermissions(shell.requests, { ...connections, identity: connections.signIn.identity }),
  },
  {
    name: 'Access Grants',
    register: ({ shell, workbench, connections }) =>
      registerAccessGrants(shell.requests, {
        ...connections,
        workbench,
        identity: connections.signIn.identity,
      }),
  },
  {
    name: 'CloudFront',
    register: ({ shell, connections }) =>
      registerCloudFront(shell.requests, { ...connections, identity: connections.signIn.identity }),
  },
  {
    name: 'Publishing',
    register: ({
      shell,
      mainWindow,
      transfers,
      chosenFolders,
      publishRecords,
      syncedChanges,
      workbench,
      connections,
    }) =>
      registerPublish(shell.requests, {
        ...connections,
        shell,
        transfers,
        workbench,
        syncedChanges,
        folders: chosenFolders,
        records: publishRecords,
        identity: connections.signIn.identity,
        getMainWindow: mainWindow.get,
      }),
  },
  {
    name: 'Costs',
    register: ({ shell, mainWindow, connections }) =>
      registerCosts(shell.requests, {
        ...connections,
        identity: connections.signIn.identity,
        getMainWindow: mainWindow.get,
      }),
  },
  {
    name: 'Queries',
    register({ shell, connections: { clients, signIn } }) {
      registerQueries(shell.requests, { clients, identity: signIn.identity });
      registerCatalog(shell.requests, { clients, identity: signIn.identity });
      registerS3QueryIPCHandlers(shell.requests, { clients, identity: signIn.identity });
    },
  },
  {
    name: 'Tables',
    register({ shell, workbench, connections: { clients, signIn } }) {
      registerTables(shell.requests, { clients, workbench, identity: signIn.identity });
      registerLakehouse(shell.requests, { clients, identity: signIn.identity });
    },
  },
  {
    name: 'Lambda',
    register: ({ shell, mainWindow, workbench, connections }) =>
      registerLambda(shell.requests, {
        ...connections,
        getMainWindow: mainWindow.get,
        workbench,
        pythonPath: getPythonPath({ packaged: shell.packaged, resourcesFolder }),
        identity: connections.signIn.identity,
      }),
  },
  {
    name: 'Local index',
    register: ({ shell, mainWindow, inventoryDb, transfers, connections }) =>
      registerLocalIndex(shell.requests, {
        ...connections,
        db: inventoryDb,
        transfers,
        identity: connections.signIn.identity,
        getMainWindow: mainWindow.get,
      }),
  },
  {
    name: 'Private content search',
    register: ({ shell, mainWindow, connections }) =>
      registerPrivateSearchIPCHandlers({
        ...connections,
        shell,
        identity: connections.signIn.identity,
        getMainWindow: mainWindow.get,
      }),
  },
  {
    name: 'Security scan',
    register({ shell, mainWindow, workbench, barrier, connections }) {
      const db = new PiiScannerDb(shell.userDataFolder);
      shell.app.on('last-moment', () => db.close());
      registerSecurityScan(shell.requests, {
        ...connections,
        db,
        workbench,
        barrier,
        identity: connections.signIn.identity,
        getMainWindow: mainWindow.get,
      });
    },
  },
  {
    name: 'Money leaks',
    register: ({ shell, mainWindow, inventoryDb, connections }) =>
      registerMoneyLeaksIPCHandlers(shell.requests, {
        ...connections,
        dialogs: shell.dialogs,
        findLifecycleIndex: (bucketName) => findLifecycleIndex(inventoryDb, bucketName),
        identity: connections.signIn.identity,
        getMainWindow: mainWindow.get,
      }),
  },
  {
    name: 'AWS audit evidence',
    register: ({ shell, connections }) =>
      registerAwsAuditIPCHandlers(shell.requests, {
        ...connections,
        identity: connections.signIn.identity,
      }),
  },
  {
    name: 'Code and AWS CLI commands',
    register: ({ shell, mainWindow, workbench, connections }) =>
      registerCodeRunner(shell.requests, {
        ...connections,
        workbench,
        cliEnvironment,
        python: getPythonPath({ packaged: shell.packaged, resourcesFolder }),
        identity: connections.signIn.identity,
        reviews: new ExecutionReviews({
          windows: shell.windows,
          dialogs: shell.dialogs,
          getMainWindow: mainWindow.get,
        }),
      }),
  },
  {
    name: 'AI retrieval',
    register({ shell, mainWindow, workbench, connections: { clients, signIn, work } }) {
      const services = { clients, workbench, identity: signIn.identity };
      registerVectors(shell.requests, {
        ...services,
        work,
        dialogs: shell.dialogs,
        getMainWindow: mainWindow.get,
      });
      registerKnowledgeBases(shell.requests, services);
    },
  },
  {
    name: 'Guardrails',
    register({ shell, mainWindow, workbench, connections: { work, clients, signIn } }) {
      registerProfileGuard(shell.requests, workbench, work);
      registerUndo(shell.requests, { clients, workbench, work, identity: signIn.identity });
      registerAuditLog(shell.requests, {
        audit: workbench.audit,
        dialogs: shell.dialogs,
        getMainWindow: mainWindow.get,
      });
    },
  },
  {
    name: 'Encrypted vaults',
    register: ({ shell, mainWindow, workbench, transfers, connections }) =>
      registerVault(shell.requests, {
        ...connections,
        workbench,
        transfers,
        dialogs: shell.dialogs,
        identity: connections.signIn.identity,
        getMainWindow: mainWindow.get,
      }),
  },
  {
    name: 'AI assistants',
    register({ shell, mainWindow, workbench, inventoryDb, connections }) {
      const { saved, signIn } = connections;
      registerAgents(shell.requests, {
        ...connections,
        shell,
        workbench,
        inventoryDb,
        identity: signIn.identity,
        assertSavedProfileMutationsAllowed: createSavedProfileGuard(workbench, saved),
        getMainWindow: mainWindow.get,
      });
    },
  },
  {
    name: 'Updates',
    register: ({ shell, mainWindow, connections: { network, work } }) =>
      registerUpdates({ shell, network, work, getMainWindow: mainWindow.get }),
  },
];

/** Puts the guards in place and makes every feature ready, so that each request of the window has its answer. */
export async function makeReady(shell: Shell, mainWindow: MainWindow, crashGuard: CrashGuard): Promise<void> {
  // Before anything can speak to a server.
  logTrustStore(shell.log, hardenDefaultTrustStore());
  fixPath();

  const { requests } = shell;
  const barrier = new SessionOperationBarrier();
  const inventoryDb = new InventoryDb(shell.userDataFolder);
  shell.app.on('last-moment', () => void inventoryDb.close());
  const publishRecords = new PublishRecords(shell.userDataFolder);
  shell.app.on('last-moment', () => publishRecords.close());
  const onBucketChanged = (bucketName: string) => inventoryDb.noteChange(bucketName);
  const writes = new RecentWrites(shell, () => connections.signIn.identity.currentOwner());
  const connections = createConnections(shell, mainWindow, barrier, { onBucketChanged, writes });
  const workbench = createWorkbench(shell, () => connections.session.currentProfileName, writes);
  // A guard covers what is registered after it, and the first one installed is the first to judge a request.
  installTrustedIpcGuard(requests, mainWindow.get);
  const { work } = connections;
  work.register(requestsUnderWay(barrier, mayChange));
  barrier.install(requests, (channel) => work.isAwaitedBy(channel));
  installGlobalMutationGuard(requests, workbench);
  const parts = { shell, mainWindow, connections, barrier, workbench };
  const transferJournal = new TransferJournal(shell);
  const tray = new TrayService({
    tray: shell.tray,
    notify: shell.notify,
    showMainWindow: () => mainWindow.showMainWindow(),
    returnTo: (work) => returnTo(work),
    quit: () => void shell.app.quit(),
  });
  const leftWorks = new LeftWorks({
    work,
    identity: connections.signIn.identity,
    onChange(works) {
      tray.showLeft(works);
      push(mainWindow.get()?.page, leftWorkEvents.onLeftWorkChanged, [...works]);
    },
  });
  work.register(leftWorks);
  const askWindowToReturn = registerLeftWork(requests, leftWorks, mainWindow.get);
  const returnTo = (work: LeftWork) => {
    askWindowToReturn(work);
    mainWindow.showMainWindow();
  };
  registerFeatures(features, {
    ...parts,
    tray,
    ...createCrossProfile(parts),
    crashGuard,
    shares: new ShareRegistry(shell),
    chosenFolders: new ChosenFolders(shell),
    publishRecords,
    syncedChanges: new EventEmitter(),
    transferJournal,
    inventoryDb,
    transfers: createTransfers({
      ...connections,
      shell,
      workbench,
      transferJournal,
      identity: connections.signIn.identity,
      getMainWindow: mainWindow.get,
      onCliIdentityChanged: (change) => connections.cliLogins.reportCliIdentityChanged(change),
      onBucketChanged,
      onUploaded: (write, owner) => writes.onUploaded(write, owner),
    }),
  });
  new ExitCoordinator({
    app: shell.app,
    dialogs: shell.dialogs,
    work,
    leftWorks,
    returnTo,
    mainWindow,
    tray,
  }).install();

  const demoKeys = process.env.CORVANE_DEMO_SESSION && environmentKeys(process.env, 'demo');
  if (demoKeys) await connections.signIn.loginWithCredentials(demoKeys);
}

/** Registers features one after another. One that fails is logged and left out; its requests say so. */
export function registerFeatures(list: readonly Feature[], program: Program): void {
  const failed: string[] = [];
  for (const { name, register } of list) {
    try {
      register(program);
    } catch (error) {
      program.shell.log.error(`[App] ${name} could not be started:`, error);
      failed.push(name);
    }
  }
  if (failed.length > 0) refuseUnanswered(program.shell.requests, failed);
}

function logTrustStore(
  log: Shell['log'],
  { removed, supported }: ReturnType<typeof hardenDefaultTrustStore>,
): void {
  if (removed.length > 0) {
    log.info(`[TLS] Removed distrusted root CAs from the default trust store: ${removed.join(', ')}`);
  } else if (!supported) {
    log.warn(
      "[TLS] This runtime cannot replace its default CA list; relying on the runtime's own distrust of compromised roots.",
    );
  }
}
