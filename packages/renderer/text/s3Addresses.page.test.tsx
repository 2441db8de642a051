/*
 * Checks the URI, the ARN and the web address of an object for several Regions and servers, and
 * that a bucket's name can be taken out of its ARN again. Each row puts its Region and connection
 * into the stores, where the functions look for them, so this has to come before the calls.
 */
import { expect, test } from 'vitest';
import { credentialsStore, regionStore } from '../connections/index.ts';
import { nameInArn, objectArn, objectHttpsUrl, objectUri } from './s3Addresses.ts';

/**
 * Both members are named although they are undefined: `setState` merges, so without them the
 * server of an earlier row would stay.
 */
const onAws = { endpointUrl: undefined, forcePathStyle: undefined };
const atServer = (endpointUrl: string, forcePathStyle = false) => ({ endpointUrl, forcePathStyle });

// No Region means us-east-1. The bucket goes into the path if its name has a dot or the server is
// an IP address, and a server of one's own gets the partition "aws" even in cn-north-1.
test.each<[region: string, connection: object, bucketName: string, arn: string, url: string]>([
  ['', onAws, 'photos', 'aws', 'https://photos.s3.us-east-1.amazonaws.com'],
  ['eu-west-1', onAws, 'my.photos', 'aws', 'https://s3.eu-west-1.amazonaws.com/my.photos'],
  ['us-gov-west-1', onAws, 'photos', 'aws-us-gov', 'https://photos.s3.us-gov-west-1.amazonaws.com'],
  ['cn-north-1', onAws, 'photos', 'aws-cn', 'https://photos.s3.cn-north-1.amazonaws.com.cn'],
  [
    'cn-north-1',
    atServer('https://s3.example.com:9000'),
    'photos',
    'aws',
    'https://photos.s3.example.com:9000',
  ],
  ['auto', atServer('https://s3.example.com', true), 'photos', 'aws', 'https://s3.example.com/photos'],
  ['auto', atServer('http://127.0.0.1:9000'), 'photos', 'aws', 'http://127.0.0.1:9000/photos'],
  [
    'auto',
    atServer('https://a.supabase.co/storage/v1/s3', true),
    'photos',
    'aws',
    'https://a.supabase.co/storage/v1/s3/photos',
  ],
])('in "%s" of %o: the addresses in %s', (region, connection, bucketName, partition, url) => {
  regionStore.setState({ region });
  credentialsStore.setState(connection);
  // The key stays as it is in the URI and the ARN. On the web each part between slashes is encoded
  // by itself, so the slashes and the empty part between them remain.
  const address = { bucketName, key: ' a//ü+100%?#.txt' };
  expect([objectUri(address), objectArn(address), objectHttpsUrl(address)]).toEqual([
    `s3://${bucketName}/ a//ü+100%?#.txt`,
    `arn:${partition}:s3:::${bucketName}/ a//ü+100%?#.txt`,
    `${url}/%20a//%C3%BC%2B100%25%3F%23.txt`,
  ]);
  expect(nameInArn(`arn:${partition}:s3:::${bucketName}`)).toBe(bucketName);
});
