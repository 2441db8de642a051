/*
 * Connects the access point requests of the bridge to the functions that carry them out. The
 * helpers build on each other: `ask` obtains the client and the account for a place, `atPoint`
 * adds the name, and `withPolicy` makes the policy setting from that. Each handler does its work
 * inside `answerCoded`, so input checks that throw there end as coded failures like those of AWS.
 */
import type { S3Control } from '@aws-sdk/client-s3-control';
import {
  type AccessPointAddress,
  type AccessPointPlace,
  accessPointRequests,
  isVpcId,
  vpcIdFault,
} from '@corvane/bridge/bucket-settings/accessPoints.ts';
import type { RequestRegistry } from '@corvane/shell';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { replaceSeen, type WholeSetting } from '../../s3/settings/replaceSeen.ts';
import { askS3Control } from '../s3-control/askS3Control.ts';
import type { BucketSettingsServices } from '../services.ts';
import {
  type AccessPoint,
  createAccessPoint,
  deleteAccessPoint,
  listAccessPoints,
  readAccessPoint,
} from './accessPoints.ts';

/** Answers the window's requests for the access points of buckets. */
export function registerAccessPoints(requests: RequestRegistry, services: BucketSettingsServices): void {
  const ask = <Result>(
    { region, bucketName, accountId }: AccessPointPlace,
    work: (control: S3Control, AccountId: string) => Promise<Result>,
  ) => askS3Control(services, { features: 'Access points', region, bucketName, accountId }, work);

  // The account comes from `askS3Control` and not straight from the address, as the window may
  // leave it out.
  const atPoint = <Result>(address: AccessPointAddress, work: (point: AccessPoint) => Promise<Result>) =>
    ask(address, (control, AccountId) => work({ control, AccountId, Name: address.name }));

  const withPolicy = <Result>(
    address: AccessPointAddress,
    work: (policy: WholeSetting<string | null>) => Promise<Result>,
  ) =>
    atPoint(address, async (point) => {
      // Loaded on demand, so the policy code costs nothing until the first policy request.
      const { accessPointPolicy } = await import('./accessPointPolicy.ts');
      return await work(accessPointPolicy(point));
    });

  const replacePolicy = async (address: AccessPointAddress, seen: string | null, wanted: string | null) => {
    // `null` states that there was no policy. A missing `seen` must not pass for that, so anything
    // but a string or `null` is refused before AWS is asked.
    requireInput(
      seen === null || typeof seen === 'string',
      'seen must be the policy that was read, or null.',
    );
    // Fails when the stored policy is no longer `seen`. A `wanted` of `null` ends in the delete
    // command, which `write` of the policy setting chooses.
    await withPolicy(address, (policy) => replaceSeen(policy, () => ({ seen, wanted })));
    return {};
  };

  const handlers = logged<typeof accessPointRequests>({
    // An empty bucket name becomes `undefined`, which lists the access points of the whole Region.
    listAccessPoints: (place) =>
      answerCoded('Failed to list access points', async () => ({
        accessPoints: await ask(place, (control, AccountId) =>
          listAccessPoints(control, { AccountId, Bucket: place.bucketName || undefined }),
        ),
      })),

    getAccessPoint: (address) =>
      answerCoded('Failed to get access point', async () => ({
        accessPoint: await atPoint(address, readAccessPoint),
      })),

    createAccessPoint: ({ name, vpcId, ...wanted }) =>
      answerCoded('Failed to create access point', async () => {
        // The checks stand before `atPoint`, so wrong input is refused without a request to AWS.
        requireInput(isFilled(name), 'Access point name is required');
        // A blank VPC ID means no VPC, while ` vpc-0123abcd ` is trimmed and then checked.
        const network = isFilled(vpcId) ? vpcId.trim() : undefined;
        requireInput(!network || isVpcId(network), vpcIdFault);
        // `wanted` is used twice: its place finds the client, and its bucket and block go into the
        // new access point.
        return await atPoint({ ...wanted, name: name.trim() }, (point) =>
          createAccessPoint(point, { ...wanted, vpcId: network }),
        );
      }),

    deleteAccessPoint: (address) =>
      answerCoded('Failed to delete access point', async () => {
        await atPoint(address, deleteAccessPoint);
        return {};
      }),

    // `read` is called apart from its object, which works because it is a closure without `this`.
    getAccessPointPolicy: (address) =>
      answerCoded('Failed to get access point policy', async () => ({
        policy: await withPolicy(address, ({ read }) => read()),
      })),

    putAccessPointPolicy: ({ policy, seen, ...address }) =>
      answerCoded('Failed to set access point policy', () => replacePolicy(address, seen, policy)),

    deleteAccessPointPolicy: ({ seen, ...address }) =>
      answerCoded('Failed to delete access point policy', () => replacePolicy(address, seen, null)),
  });
  registerHandlers(requests, accessPointRequests)(handlers);
}
