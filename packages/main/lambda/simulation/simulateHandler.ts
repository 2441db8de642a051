/*
 * Prepares a simulation and picks the runner for its language. The input is checked first, then
 * the named object is fetched from AWS as the single fixture, and only then is the source
 * transpiled if need be and run. A runtime that begins with "python" goes to Python, and all
 * others go to Node.js.
 */
import type { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { GetObjectCommand } from '@aws-sdk/client-s3';
import type { RealObject, SimulationRequest, SimulationResult } from '@corvane/bridge/lambda/simulation.ts';
import { holdCredentials } from '../../connections/index.ts';
import { isKey, isText, requireBucketName, requireInput } from '../../requests/inputs.ts';
import { fieldsOf } from '../../requests/isRecord.ts';
import { headObject } from '../../s3/findObject.ts';
import { needsTranspile, transpileHandlerSource } from '../packaging/transpileHandler.ts';
import type { LambdaServices } from '../serviceClients.ts';
import type { ObjectFixture } from './journalRecord.ts';
import { runIsolatedNodeSimulation, runIsolatedPythonSimulation } from './simulations.ts';

const longestObject = 10 * 1024 * 1024;

/** Runs a handler on this computer, with the content of an object at AWS if one is named. */
export async function simulateHandler(
  services: LambdaServices,
  { runtime, code, payload, timeoutMs, environment, realObject }: SimulationRequest,
): Promise<SimulationResult> {
  requireInput(isText(runtime) && isText(code), 'Choose a runtime and write a handler first.');
  // A timeout of NaN would pass through the clamping in runSimulation as NaN, so whatever is not a
  // finite number becomes undefined and gets the default of 5,000 ms there.
  const input = {
    payload,
    timeoutMs: Number.isFinite(timeoutMs) ? timeoutMs : undefined,
    environment: fieldsOf(environment),
    fixtures: realObject ? [await readObject(services, realObject)] : [],
  };
  if (runtime.startsWith('python'))
    return await runIsolatedPythonSimulation({ ...input, python: code }, services.pythonPath);
  return await runIsolatedNodeSimulation({ ...input, javascript: await toCommonJs(code) });
}

async function toCommonJs(code: string): Promise<string> {
  if (!needsTranspile(code)) return code;
  const transpiled = await transpileHandlerSource(code);
  const fault = transpiled.diagnostics.find(({ severity }) => severity === 'error');
  // The message is built even when there is no fault, hence the optional chaining.
  requireInput(!fault, `Line ${fault?.line}: ${fault?.message}`);
  return transpiled.code;
}

async function readObject(
  services: LambdaServices,
  { bucketName, key, region }: RealObject,
): Promise<ObjectFixture> {
  const getClient = holdCredentials(services);
  requireBucketName(bucketName);
  requireInput(isKey(key), 'Choose an object first.');
  // A length that AWS leaves out counts as 0 and passes.
  const requireShort = (length = 0) =>
    requireInput(length <= longestObject, 'Real-object simulation supports objects up to 10 MB.');
  // Asking for the head first refuses an object that is too long before its content is requested.
  const head = await headObject(getClient(region), bucketName, key);
  requireShort(head.ContentLength);
  const { Body, ContentLength } = await getClient(region).send(
    // Another object in its place would not fit what was just read.
    new GetObjectCommand({ Bucket: bucketName, Key: key, IfMatch: head.ETag }),
  );
  const stream = Body as Readable;
  // Must come before the check below, which throws: a body that nobody reads would otherwise keep
  // its connection busy.
  if ((ContentLength ?? 0) > longestObject) stream.destroy();
  requireShort(ContentLength);
  const content = await buffer(stream);
  return {
    bucket: bucketName,
    key,
    bodyBase64: content.toString('base64'),
    contentType: head.ContentType,
    metadata: head.Metadata ?? {},
    eTag: head.ETag,
    lastModified: head.LastModified?.toISOString(),
  };
}
