/*
 * Writes the code that connects a bucket's events to Lambda functions, SQS queues and SNS topics.
 * The three kinds of configuration are first brought into one shape by listServices, so that
 * everything after it treats them alike. The same list decides which modules generateCdk.ts
 * imports, which keeps the imports in step with the paragraphs. Events are split by one set of
 * known names: members of it are written as calls, the others are returned by unknownEvents to be
 * named in the preface.
 */
import type {
  Notification,
  NotificationConfiguration,
} from '@corvane/bridge/bucket-settings/notifications.ts';
import { cdkEventType } from '../../../text/cdkEventType.ts';
import { Call, Code, classNamed, functionNamed, type Language, Options, write } from './code.ts';
import { stack } from './encryption.ts';

/** Of these events the CDK has a member, whose name follows from theirs. */
const knownEvents = new Set(
  `ObjectCreated:* ObjectCreated:Put ObjectCreated:Post ObjectCreated:Copy ObjectCreated:CompleteMultipartUpload
   ObjectRemoved:* ObjectRemoved:Delete ObjectRemoved:DeleteMarkerCreated
   ObjectRestore:* ObjectRestore:Post ObjectRestore:Completed ObjectRestore:Delete ReducedRedundancyLostObject
   Replication:* Replication:OperationFailedReplication Replication:OperationMissedThreshold
   Replication:OperationReplicatedAfterThreshold Replication:OperationNotTracked
   LifecycleExpiration:* LifecycleExpiration:Delete LifecycleExpiration:DeleteMarkerCreated LifecycleTransition
   IntelligentTiering ObjectTagging:* ObjectTagging:Put ObjectTagging:Delete ObjectAcl:Put`
    .split(/\s+/)
    .map((name) => `s3:${name}`),
);

/**
 * All that differs between the three services, so that writeNotifications needs no branch for any
 * of them.
 */
interface Service {
  /** The CDK's module for it, and what that is called in a stack. */
  module: 'lambda' | 'sqs' | 'sns';
  heading: string;
  /** Finds a destination by its ARN. */
  find: Code;
  /**
   * The start of the construct's id. The index is added to it, as ids must be unique within a
   * stack: NotifyQueue0, NotifyQueue1.
   */
  id: string;
  /**
   * The start of the variable's name, which also gets the index: lambdaFn0 in TypeScript,
   * lambda_fn_0 in Python.
   */
  variable: Code;
  destination: string;
  /**
   * The configurations, with the destination's ARN under the same name for each service.
   */
  calls: (Notification & { arn: string })[];
}

/** The services that a bucket tells of events. */
export function listServices(notifications: NotificationConfiguration | undefined): Service[] {
  const {
    lambdaConfigurations = [],
    queueConfigurations = [],
    topicConfigurations = [],
  } = notifications ?? {};
  // This order is also that of the paragraphs and of the imports.
  const services: Service[] = [
    {
      module: 'lambda',
      heading: 'Lambda notifications',
      find: new Code('lambda.Function.fromFunctionArn', '_lambda.Function.from_function_arn'),
      id: 'NotifyLambda',
      variable: new Code('lambdaFn', 'lambda_fn_'),
      destination: 's3n.LambdaDestination',
      calls: lambdaConfigurations.map((each) => ({ ...each, arn: each.lambdaFunctionArn })),
    },
    {
      module: 'sqs',
      heading: 'SQS notifications',
      find: functionNamed('sqs.Queue.fromQueueArn'),
      id: 'NotifyQueue',
      variable: new Code('queue', 'queue_'),
      destination: 's3n.SqsDestination',
      calls: queueConfigurations.map((each) => ({ ...each, arn: each.queueArn })),
    },
    {
      module: 'sns',
      heading: 'SNS notifications',
      find: functionNamed('sns.Topic.fromTopicArn'),
      id: 'NotifyTopic',
      variable: new Code('topic', 'topic_'),
      destination: 's3n.SnsDestination',
      calls: topicConfigurations.map((each) => ({ ...each, arn: each.topicArn })),
    },
  ];
  // A service without configurations is dropped, and gets neither an import nor a paragraph.
  return services.filter(({ calls }) => calls.length > 0);
}

/** The events for which the CDK has no word. */
export function unknownEvents(notifications: NotificationConfiguration | undefined): string[] {
  const events = listServices(notifications).flatMap(({ calls }) => calls.flatMap((each) => each.events));
  // The set removes repeats and keeps the order in which events first appear, so an event sent to
  // two destinations is named once.
  return [...new Set(events)].filter((event) => !knownEvents.has(event));
}

/** A paragraph of code for each service. */
export function writeNotifications(
  notifications: NotificationConfiguration | undefined,
  language: Language,
  indent: string,
): string[] {
  const [comment, declare, end] = language === 'python' ? ['#', '', ''] : ['//', 'const ', ';'];
  return listServices(notifications).map(({ heading, find, id, variable, destination, calls }) => {
    // The index starts at 0 for each service, which is enough because the ids and variables of the
    // services begin differently.
    const lines = calls.flatMap(({ arn, events, filter = [] }, index) => {
      const name = new Code(variable.typescript + index, variable.python + index);
      // The console of AWS leaves empty parts behind, which the CDK refuses.
      const keyPart = (part: string) => filter.find((rule) => rule.name === part)?.value || undefined;
      const [prefix, suffix] = [keyPart('prefix'), keyPart('suffix')];
      // If both parts are missing, the argument is left out altogether instead of being written as
      // an empty filter. If one is missing, writeFields drops it.
      const keys = prefix || suffix ? [new Options('s3.NotificationKeyFilter', { prefix, suffix })] : [];
      // One event a call.
      const additions = events
        .filter((event) => knownEvents.has(event))
        .map((event) => {
          const target = new Call(classNamed(destination), name);
          const args = [new Code(cdkEventType(event)), target, ...keys];
          // For a configuration with Put and Copy this gives two calls, which share the variable
          // and the filter.
          return write(new Call(functionNamed('bucket.addEventNotification'), ...args), language, indent);
        });
      const found = write(new Call(find, stack, id + index, arn), language, indent);
      // The declaration comes first since the calls use its variable. It is written even if none
      // of the events is known.
      return [`${declare}${name[language]} = ${found}`, ...additions].map((line) => line + end);
    });
    // Lines within a call already have their indent from write, so only the start of each
    // statement gets it here.
    return [`${comment} ${heading}`, ...lines].map((line) => indent + line).join('\n');
  });
}
