import { DeleteAccessPointPolicyCommand, PutAccessPointPolicyCommand } from '@aws-sdk/client-s3-control';
import { isSamePolicy } from '../../s3/settings/isSamePolicy.ts';
import { readSetting } from '../../s3/settings/readSetting.ts';
import type { WholeSetting } from '../../s3/settings/replaceSeen.ts';
import type { AccessPoint } from './accessPoints.ts';

/** The policy of an access point; `null` when it has none. */
export function accessPointPolicy({ control, ...point }: AccessPoint): WholeSetting<string | null> {
  const get = async () => (await control.getAccessPointPolicy(point)).Policy || null;
  return {
    client: () => control,
    // In place of a bucket: changes of one access point's policy wait for each other.
    bucketName: `${point.AccountId}/${point.Name}`,
    name: 'access point policy',
    read: async () =>
      (await readSetting({ name: 'the access point’s policy', missing: 'NoSuchAccessPointPolicy', get })) ??
      null,
    write: (Policy) =>
      Policy === null
        ? new DeleteAccessPointPolicyCommand(point)
        : new PutAccessPointPolicyCommand({ ...point, Policy }),
    isSame: isSamePolicy,
  };
}
