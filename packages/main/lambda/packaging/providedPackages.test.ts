/*
 * Checks which npm and Python package names count as already there, with and without the
 * Powertools layer.
 */
import { expect, test } from 'vitest';
import { isRuntimeProvidedNodePackage, isRuntimeProvidedPythonPackage } from './providedPackages.ts';

test('what AWS has there already is left out', () => {
  const nodePackages = ['@aws-sdk/client-s3', '@smithy/core', '@aws-lambda-powertools/logger', 'aws-sdk'];
  // Capitals and underscores must not matter in Python names, while `boto3-stubs` must not pass
  // for `boto3` just because it begins alike.
  const pythonPackages = ['Boto3', 'jmespath', 'boto3-stubs', 'AWS_Lambda_Powertools'];
  const without = [true, true, false, false];
  const withLayer = [true, true, true, false];
  expect(nodePackages.map((name) => isRuntimeProvidedNodePackage(name))).toEqual(without);
  expect(nodePackages.map((name) => isRuntimeProvidedNodePackage(name, true))).toEqual(withLayer);
  expect(pythonPackages.map((name) => isRuntimeProvidedPythonPackage(name))).toEqual(without);
  expect(pythonPackages.map((name) => isRuntimeProvidedPythonPackage(name, true))).toEqual([
    ...[true, true, false, true],
  ]);
});
