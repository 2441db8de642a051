/*
 * Gathers the help pages on advanced features into one ordered list. Each page is an object built
 * in a module of its own; this module imports them and decides nothing but their membership and
 * order. The type import is erased at compile time, while the others load the page modules when
 * this one is loaded.
 */
import type { DocsPageText } from '../../docsPage.ts';
import { accessPoints } from './accessPoints.ts';
import { automationCommandCenter } from './automationCommandCenter.ts';
import { batchOperations } from './batchOperations.ts';
import { clientSideEncryptedVaults } from './clientSideEncryptedVaults.ts';
import { costAutopilot } from './costAutopilot.ts';
import { crossBucketOps } from './crossBucketOps.ts';
import { crossProfileTransfer } from './crossProfileTransfer.ts';
import { deepLinks } from './deepLinks.ts';
import { desktopFolderBridge } from './desktopFolderBridge.ts';
import { externalProtocols } from './externalProtocols.ts';
import { finderExplorerDrives } from './finderExplorerDrives.ts';
import { moneyLeaksReport } from './moneyLeaksReport.ts';
import { multipartManagement } from './multipartManagement.ts';
import { optionalVirtualDrive } from './optionalVirtualDrive.ts';
import { privateContentSearch } from './privateContentSearch.ts';
import { s3AccessGrants } from './s3AccessGrants.ts';
import { s3CompatibleConnections } from './s3CompatibleConnections.ts';
import { s3TimeMachine } from './s3TimeMachine.ts';
import { safeWorkflowRecipes } from './safeWorkflowRecipes.ts';
import { secureSharingUploadRequests } from './secureSharingUploadRequests.ts';
import { securityControlCenter } from './securityControlCenter.ts';
import { staticWebsite } from './staticWebsite.ts';
import { storageLens } from './storageLens.ts';
import { storageTopology } from './storageTopology.ts';
import { teamAccessHub } from './teamAccessHub.ts';
import { virtualDriveSetup } from './virtualDriveSetup.ts';

/**
 * A new page needs two edits here, an import and an entry; with the import alone it is not in the
 * list. The imports are sorted by name but the entries are not: staticWebsite comes first and
 * virtualDriveSetup last, so sorting the array would change the order that users of the list
 * receive. `readonly` stops callers from adding or moving entries at compile time only. The
 * entries are the page objects themselves, not copies.
 */
export const advancedFeatures: readonly DocsPageText[] = [
  staticWebsite,
  crossBucketOps,
  multipartManagement,
  accessPoints,
  batchOperations,
  automationCommandCenter,
  teamAccessHub,
  s3AccessGrants,
  clientSideEncryptedVaults,
  s3CompatibleConnections,
  privateContentSearch,
  optionalVirtualDrive,
  finderExplorerDrives,
  desktopFolderBridge,
  securityControlCenter,
  safeWorkflowRecipes,
  secureSharingUploadRequests,
  s3TimeMachine,
  costAutopilot,
  crossProfileTransfer,
  deepLinks,
  storageLens,
  externalProtocols,
  storageTopology,
  moneyLeaksReport,
  virtualDriveSetup,
];
