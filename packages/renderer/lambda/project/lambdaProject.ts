/*
 * Turns the builder's form into a project that a draft can keep, and such a project back into a
 * form. On the way out, form fields are sorted into groups such as function, trigger and iam, and
 * pickExtras copies the listed rest into extras. On the way back, the project is laid over one
 * made of a default form, so that gaps are filled, and takeAlike then admits values by their kind.
 * A form field that is in no group and not in PROJECT_EXTRAS_KEYS does not survive a draft, unless
 * fromLambdaProject works it out anew.
 */
import type { Architecture } from '@corvane/bridge/lambda/deployParams.ts';
import { corvaneRoleNamesForFunction } from '@corvane/bridge/lambda/policy/roleOwnership.ts';
import { LAMBDA_RUNTIMES } from '@corvane/bridge/lambda/runtimes.ts';
import { categoryOfEvent } from '@corvane/bridge/lambda/s3Events.ts';
import { environmentOf } from '../form/environmentOf.ts';
import {
  type EnvironmentRow,
  type LambdaBuilderForm,
  lambdaBuilderDefaults,
} from '../form/lambdaBuilderForm.ts';
import type { IacFormatId } from '../templates/iacFormats.ts';

/** What the form has beside the parts of a project that have names of their own. */
const PROJECT_EXTRAS_KEYS = [
  'accessLevel',
  'extraActions',
  'outputPrefix',
  'nodeDependencies',
  'pythonRequirements',
  'triggerMode',
  'sqsBatchSize',
  'sqsBatchingWindowSeconds',
  'environment',
  'ephemeralStorageMb',
  'reservedConcurrency',
  'failureDestinationArn',
  'maxRetryAttempts',
  'maxEventAgeSeconds',
  'vpcSubnetIds',
  'vpcSecurityGroupIds',
  'extraLayers',
  'publishVersion',
  'aliasName',
] as const satisfies (keyof LambdaBuilderForm)[];

type ProjectExtras = Pick<LambdaBuilderForm, (typeof PROJECT_EXTRAS_KEYS)[number]>;

/** A function for a bucket's events, with all that the user has chosen for it, as drafts keep it. */
export interface LambdaProject {
  schemaVersion: 1;
  /** The same for each draft of one function. */
  id: string;
  function: {
    name: string;
    description: string;
    runtime: string;
    handler: string;
    /** In MB. */
    memorySize: number;
    /** In seconds. */
    timeout: number;
    architecture: Architecture;
    /**
     * Not read back into the form, as the Powertools variables are mixed in here. The user's own
     * rows return from extras.environment.
     */
    environment: Record<string, string>;
  };
  /**
   * A ZIP decides the mode even if there is edited code, which is then still kept in code. With
   * neither of them the mode is 'generated'.
   */
  source: { mode: 'generated' | 'editor' | 'zip'; code?: string | undefined; zipPath?: string | undefined };
  trigger: {
    bucketName: string;
    region: string;
    events: string[];
    /**
     * Left out when the form's text is empty, so '' never gets here from toLambdaProject.
     */
    prefix?: string | undefined;
    suffix?: string | undefined;
  };
  iam: { strategy: 'reuse'; roleArn: string } | { strategy: 'create'; roleName: string };
  observability: { powertools: boolean; tracing: boolean };
  output: { iacFormat: IacFormatId };
  extras: Partial<ProjectExtras>;
}

interface ProjectOptions {
  /** The name for a new role. */
  roleName?: string | undefined;
  /** What the user has made of the handler. */
  editedCode?: string | undefined;
}

export function toLambdaProject(
  form: LambdaBuilderForm,
  { roleName, editedCode }: ProjectOptions = {},
): LambdaProject {
  const { functionName, bucketName, runtime } = form;
  // A runtime that is not in the list still gets a handler, 'index.handler'.
  const handler = LAMBDA_RUNTIMES.find((each) => each.runtime === runtime)?.handler ?? 'index.handler';
  // In the environment, what environmentOf gives comes after the Powertools variables and so wins:
  // a LOG_LEVEL of DEBUG there replaces INFO.
  return {
    schemaVersion: 1,
    id: `${bucketName}:${functionName}`,
    function: {
      name: functionName,
      description: form.description,
      runtime,
      handler,
      memorySize: form.memorySize,
      timeout: form.timeout,
      architecture: form.architecture,
      environment: {
        ...(form.enablePowertools && {
          LOG_LEVEL: 'INFO',
          POWERTOOLS_METRICS_NAMESPACE: 'S3Events',
          POWERTOOLS_SERVICE_NAME: functionName,
        }),
        ...environmentOf(form),
      },
    },
    source: {
      mode: form.customZipPath ? 'zip' : editedCode ? 'editor' : 'generated',
      code: editedCode || undefined,
      zipPath: form.customZipPath ?? undefined,
    },
    trigger: {
      bucketName,
      region: form.region,
      events: [...form.eventTypes],
      prefix: form.prefix || undefined,
      suffix: form.suffix || undefined,
    },
    iam:
      form.executionRoleMode === 'existing'
        ? { strategy: 'reuse', roleArn: form.existingRoleArn.trim() }
        : { strategy: 'create', roleName: roleName || corvaneRoleNamesForFunction(functionName)[0] },
    observability: { powertools: form.enablePowertools, tracing: form.enableXray },
    output: { iacFormat: form.iacFormat },
    extras: pickExtras(form),
  };
}

/** What the form was when the project was made of it. What a damaged draft lacks, or has of another kind, is as in a new form. */
export function fromLambdaProject(project: LambdaProject): LambdaBuilderForm {
  // A whole project of default values, to be laid under the given one. Each group is merged by
  // itself below, because a merge of the top level alone would let a trigger with just a
  // bucketName wipe out the default region and events.
  const blank = toLambdaProject(lambdaBuilderDefaults());
  const { iam, extras } = { ...blank, ...project };
  const own = { ...blank.function, ...project.function };
  const source = { ...blank.source, ...project.source };
  const trigger = { ...blank.trigger, ...project.trigger };
  const observability = { ...blank.observability, ...project.observability };
  const output = { ...blank.output, ...project.output };
  const isReused = iam?.strategy === 'reuse';
  // Wrapping and flattening takes a list, a lone string or nothing alike: 'a' becomes ['a'], and
  // null becomes [null], which the filter empties.
  const eventTypes = [trigger.events].flat().filter((event) => typeof event === 'string');
  const kept = pickExtras(extras ?? {});
  const form = lambdaBuilderDefaults();
  // Named values come after the kept extras, so the environment that has been filtered row by row
  // replaces the raw one.
  takeAlike(form, {
    ...kept,
    environment: [kept.environment].flat().filter(isEnvironmentRow),
    architecture: own.architecture,
    functionName: own.name,
    bucketName: trigger.bucketName,
    region: trigger.region,
    runtime: own.runtime,
    eventTypes,
    prefix: trigger.prefix,
    suffix: trigger.suffix,
    memorySize: own.memorySize,
    timeout: own.timeout,
    enablePowertools: observability.powertools,
    enableXray: observability.tracing,
    description: own.description,
    iacFormat: output.iacFormat,
    codeSourceMode: source.mode === 'zip' ? 'custom' : 'generated',
    executionRoleMode: isReused ? 'existing' : 'create',
    existingRoleArn: isReused ? iam.roleArn : '',
    existingRoleSource: isReused ? 'picker' : '',
  });
  // These two can be null as well as text, so they are set here and not compared by kind in
  // takeAlike.
  return {
    ...form,
    eventCategory: categoryOfEvent(eventTypes[0] ?? 's3:ObjectCreated:*') ?? null,
    customZipPath: source.zipPath || null,
  };
}

/** Puts into the form what is of the same kind as there. */
function takeAlike(form: LambdaBuilderForm, values: { [Key in keyof LambdaBuilderForm]?: unknown }): void {
  const known: Record<string, unknown> = { ...form };
  // A memorySize of '512' is dropped where the form has a number, and an undefined prefix where it
  // has text, so the default stays. Just the kind is compared: any string passes as a runtime.
  const alike = Object.entries(values).filter(([key, value]) => kindOf(value) === kindOf(known[key]));
  Object.assign(form, Object.fromEntries(alike));
}

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : typeof value);

function isEnvironmentRow(row: unknown): row is EnvironmentRow {
  // Object() makes an empty object of null or undefined, which could not be taken apart otherwise.
  const { key, value } = Object(row) as Partial<EnvironmentRow>;
  return typeof key === 'string' && typeof value === 'string';
}

function pickExtras(extras: Partial<ProjectExtras>): Partial<ProjectExtras> {
  const found = PROJECT_EXTRAS_KEYS.filter((key) => extras[key] !== undefined);
  // The deep copy keeps the form and the project from sharing lists such as the environment rows,
  // so that a change in one does not reach the other.
  return structuredClone(Object.fromEntries(found.map((key) => [key, extras[key]])));
}
