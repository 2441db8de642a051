/*
 * Gathers the thirteen bucket configuration pages into one ordered list, so that a consumer needs
 * a single import for the section.
 */
import type { DocsPageText } from '../../docsPage.ts';
import { bucketTagging } from './bucketTagging.ts';
import { bucketVersioning } from './bucketVersioning.ts';
import { eventNotifications } from './eventNotifications.ts';
import { intelligentTiering } from './intelligentTiering.ts';
import { inventoryConfig } from './inventoryConfig.ts';
import { lifecycleRules } from './lifecycleRules.ts';
import { localInventoryIndex } from './localInventoryIndex.ts';
import { metricsAnalytics } from './metricsAnalytics.ts';
import { objectLock } from './objectLock.ts';
import { replicationRules } from './replicationRules.ts';
import { requesterPays } from './requesterPays.ts';
import { serverAccessLogging } from './serverAccessLogging.ts';
import { transferAcceleration } from './transferAcceleration.ts';

/**
 * Versioning stands first, and lifecycle rules, replication and Object Lock refer back to it. The
 * imports are alphabetical and this order is not, so a new page needs both an import and a chosen
 * place here. The readonly type stops callers from changing the list through it, but does not
 * freeze it at run time.
 */
export const bucketConfiguration: readonly DocsPageText[] = [
  bucketVersioning,
  lifecycleRules,
  eventNotifications,
  replicationRules,
  inventoryConfig,
  metricsAnalytics,
  transferAcceleration,
  intelligentTiering,
  serverAccessLogging,
  objectLock,
  requesterPays,
  bucketTagging,
  localInventoryIndex,
];
