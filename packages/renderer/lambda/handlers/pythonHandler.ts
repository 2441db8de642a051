/*
 * Builds the source text of a Python Lambda handler for one category of S3 events. The pieces are
 * joined in the order that Python needs: docstring, imports, logger set-up and, for categories
 * that query S3, a client, with the program from programFor last. Names and the region go through
 * quote, so that they end up as Python literals.
 */
import { S3_EVENT_CATEGORIES, type S3EventCategoryId } from '@corvane/bridge/lambda/s3Events.ts';
import { quoteLiteral } from '../../text/quoteLiteral.ts';
import { type HandlerTemplateOptions, programFor } from './programs.ts';

/** Those of which the handler asks S3 something. */
const withClient: readonly S3EventCategoryId[] = ['ObjectCreated', 'Tagging'];

/** A handler in Python. */
export function pythonHandler(category: S3EventCategoryId, options: HandlerTemplateOptions): string {
  // docstring gets the raw options and repeats the default for enablePowertools; the two must
  // agree, or the text and the imports would differ.
  const { enablePowertools = true, functionName, region = 'us-east-1' } = options;
  const parts = [
    docstring(category, options),
    importsFor(enablePowertools),
    enablePowertools ? powertoolsSetup(functionName) : plainLogger,
    ...(withClient.includes(category) ? [s3Client(region)] : []),
  ];
  // Each part ends in a newline, so the join leaves one blank line between parts and the program
  // follows after two.
  return `${parts.join('\n')}\n\n${programFor(category, options, 'python')}`;
}

const quote = (text: string) => quoteLiteral(text, 'python');

/**
 * Keyed by the full event value, so the lookup happens before "s3:" is cut off.
 */
const notes: Record<string, string> = {
  's3:ObjectRestore:Post': ' (initiated)',
  's3:ObjectRestore:Delete': ' (restored copy deleted)',
};

function docstring(
  category: S3EventCategoryId,
  { bucketName, enablePowertools = true }: HandlerTemplateOptions,
): string {
  // Relies on each category id being in the list; destructuring a missing one would throw.
  const { label, events } = S3_EVENT_CATEGORIES.find(({ id }) => id === category)!;
  // A quote in the name must not end the text that it stands in.
  const bucket = quote(bucketName).replaceAll('"', '\\"');
  // Wildcard events are dropped, and the rest become lines such as "- ObjectRestore:Post
  // (initiated)".
  const special = events.map(({ value }) => value).filter((value) => !value.endsWith('*'));
  const list = special.map((value) => `- ${value.slice('s3:'.length)}${notes[value] ?? ''}\n`).join('');
  return enablePowertools
    ? `"""Handles "${label}" events of the bucket ${bucket}:\n${list}"""\n`
    : `"""Handles "${label}" events of the bucket ${bucket}."""\n`;
}

const importsFor = (enablePowertools: boolean) => `import json
${enablePowertools ? '' : 'import logging\n'}import urllib.parse
from typing import Any, Dict, List

import boto3
${
  enablePowertools
    ? `from aws_lambda_powertools import Logger, Metrics, Tracer
from aws_lambda_powertools.metrics import MetricUnit
from aws_lambda_powertools.utilities.typing import LambdaContext
`
    : ''
}from botocore.config import Config
`;

const powertoolsSetup = (
  functionName: string,
) => `# What the function logs, traces and counts goes by its name.
SERVICE = ${quote(functionName)}
logger = Logger(service=SERVICE)
tracer = Tracer(service=SERVICE)
metrics = Metrics(namespace="S3Events", service=SERVICE)
`;

const plainLogger = `logger = logging.getLogger()
logger.setLevel(logging.INFO)
`;

/**
 * This stands at module level in the generated code, so warm invocations reuse the client.
 */
const s3Client = (region: string) => `s3_client = boto3.client(
    "s3",
    config=Config(region_name=${quote(region)}, retries={"max_attempts": 3, "mode": "adaptive"}),
)
`;
