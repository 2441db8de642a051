import type { AwsServices, S3ClientManager } from '../connections/index.ts';

/** What the rights of buckets need of the program. */
export interface PermissionsServices extends AwsServices {
  clients: S3ClientManager;
}
