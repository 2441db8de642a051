/*
 * Runs exported CDK stacks against a small imitation of the CDK and gives back what they asked of
 * their bucket. The TypeScript runner evaluates a stack in this process, while the Python runner
 * sends all its texts to one interpreter and reads JSON back. Both fill the same four parts, with
 * enum members as plain names and dates as ISO texts, so one expectation can serve both languages.
 * Neither needs the real CDK, and nothing is synthesized.
 */
import { execFileSync } from 'node:child_process';
import { stripTypeScriptTypes } from 'node:module';

/** What a stack does with its bucket. Members of the CDK are their names. */
export interface MadeBucket {
  /**
   * The properties given to the bucket's constructor. Python's keyword names are turned into camel
   * case, so block_public_acls appears as blockPublicAcls.
   */
  options: Record<string, unknown>;
  /**
   * Policy statements in the order in which the stack adds them.
   */
  statements: object[];
  /**
   * One entry for each call, holding all the arguments of that call in their order.
   */
  notifications: unknown[][];
  /** What it says by the names of CloudFormation. */
  overrides: Record<string, string>;
}

/**
 * Answers to any member with its own name, so members('HttpMethods').GET is 'HttpMethods.GET' and
 * no member has to be listed here.
 */
const members = (name: string) =>
  new Proxy({}, { get: (_, member) => `${name}.${String(member)}` }) as Record<string, string>;

/** For tests: runs a stack in TypeScript with a CDK that only writes down what is asked of it. */
export function runTypeScriptStack(text: string): MadeBucket {
  // Made anew for each run, as the classes below write into it through their closures.
  const made: MadeBucket = { options: {}, statements: [], notifications: [], overrides: {} };
  const addPropertyOverride = (path: string, value: string) => {
    made.overrides[path] = value;
  };
  // The bucket and its policy share this node, so overrides on either end up in the same record,
  // told apart only by their paths. A second override of a path replaces the first.
  const node = { defaultChild: { addPropertyOverride } };
  // Resources that are looked up by ARN or alias become that very text, which then shows up
  // wherever the stack passes them on.
  const given = (_scope: unknown, _id: string, value: string) => value;
  /** Makes an object of the options that it gets, or one with a single value by the name of its class. */
  const own = (name: string) => ({
    [name]: class {
      /**
       * Object(value) === value holds for objects only. So a BlockPublicAccess made from {
       * blockPublicAcls: false } has just that field, while a StorageClass made from 'GLACIER'
       * becomes { StorageClass: 'GLACIER' }.
       */
      constructor(value: unknown) {
        Object.assign(this, Object(value) === value ? value : { [name]: value });
      }
    },
  });
  // The keys become the names that the stack's code sees in place of its imports, so they must
  // match the names by which the stack calls these modules.
  const cdk = {
    Stack: class {
      /**
       * Fixed texts make every ARN that a stack builds from them predictable.
       */
      partition = 'PARTITION';
      account = 'ACCOUNT';
    },
    RemovalPolicy: members('RemovalPolicy'),
    Duration: { days: (days: number) => ({ days }) },
    s3: {
      Bucket: class {
        bucketArn = 'BUCKET';
        node = node;
        /**
         * There from the start, so a stack can override parts of the policy without any order
         * between that and its statements.
         */
        policy = { node };
        constructor(_scope: unknown, _id: string, options: MadeBucket['options']) {
          // This replaces what was there: of several buckets in one stack, only the options of the
          // last would remain.
          made.options = options;
        }
        addToResourcePolicy = (statement: object) => made.statements.push(statement);
        addEventNotification = (...notification: unknown[]) => made.notifications.push(notification);
      },
      ...own('BlockPublicAccess'),
      ...own('StorageClass'),
      BucketEncryption: members('BucketEncryption'),
      HttpMethods: members('HttpMethods'),
      EventType: members('EventType'),
      TransitionDefaultMinimumObjectSize: members('TransitionDefaultMinimumObjectSize'),
    },
    lambda: { Function: { fromFunctionArn: given } },
    sqs: { Queue: { fromQueueArn: given } },
    sns: { Topic: { fromTopicArn: given } },
    s3n: { ...own('LambdaDestination'), ...own('SqsDestination'), ...own('SnsDestination') },
    iam: { PolicyStatement: { fromJson: (statement: object) => statement } },
    kms: { Key: { fromKeyArn: given }, Alias: { fromAliasName: given } },
  };
  // A function body can hold neither imports nor exports. Imports are removed line by line, so
  // each must fit on one line, and the exported class becomes what the function returns. Only
  // syntax that can be erased passes the first step; an enum, for example, makes it throw.
  const script = stripTypeScriptTypes(text)
    .replace(/^import .*$/gm, '')
    .replace('export class', 'return class');
  // Object.keys and Object.values go in the same order, which is what pairs each parameter with
  // its module.
  const Made = new Function(...Object.keys(cdk), script)(...Object.values(cdk));
  new Made();
  // The trip through JSON drops undefined values, turns dates into ISO texts and makes plain
  // objects of class instances, so the result can be compared with that of Python.
  return JSON.parse(JSON.stringify(made));
}

/**
 * Reads a JSON list of stacks from standard input and prints one JSON list of results. The modules
 * are put into sys.modules before any stack runs, because that is where its imports find them
 * first. From each stack it takes the first class whose name ends in 'Stack' but is not the
 * imported 'Stack' itself. Dates are written with '.000Z' at their end, as JavaScript writes them.
 * This is a template literal, so a backtick or a dollar sign before a brace would break the
 * script.
 */
const standIn = `
import datetime, json, sys, types
made = {}
def camel(name):
    first, *rest = name.split('_')
    return first + ''.join(word.capitalize() for word in rest)
def options(**given):
    return {camel(name): value for name, value in given.items()}
def own(name):
    return lambda value: {name: value}
class Members:
    def __init__(self, name): self.name = name
    def __getattr__(self, member): return f'{self.name}.{member}'
def override(path, value): made['overrides'][path] = value
def space(**given): return types.SimpleNamespace(**given)
class Bucket:
    bucket_arn = 'BUCKET'
    node = space(default_child=space(add_property_override=override))
    policy = space(node=node)
    def __init__(self, scope, id, **given): made['options'] = options(**given)
    def add_to_resource_policy(self, statement): made['statements'].append(statement)
    def add_event_notification(self, *notification): made['notifications'].append(notification)
class Stack:
    partition = 'PARTITION'
    account = 'ACCOUNT'
    def __init__(self, scope, id, **given): pass
def given(scope, id, value): return value
cdk = types.ModuleType('aws_cdk')
cdk.Stack = Stack
cdk.RemovalPolicy = Members('RemovalPolicy')
cdk.Duration = space(days=own('days'))
cdk.aws_s3 = space(
    Bucket=Bucket, BlockPublicAccess=options, StorageClass=own('StorageClass'),
    CorsRule=options, LifecycleRule=options, Transition=options, NoncurrentVersionTransition=options,
    NotificationKeyFilter=options,
    **{name: Members(name) for name in
       ['BucketEncryption', 'HttpMethods', 'EventType', 'TransitionDefaultMinimumObjectSize']})
cdk.aws_lambda = space(Function=space(from_function_arn=given))
cdk.aws_sqs = space(Queue=space(from_queue_arn=given))
cdk.aws_sns = space(Topic=space(from_topic_arn=given))
cdk.aws_s3_notifications = space(**{name: own(name) for name in ['LambdaDestination', 'SqsDestination', 'SnsDestination']})
cdk.aws_iam = space(PolicyStatement=space(from_json=lambda statement: statement))
cdk.aws_kms = space(Key=space(from_key_arn=given), Alias=space(from_alias_name=given))
sys.modules['aws_cdk'] = cdk
sys.modules['constructs'] = types.ModuleType('constructs')
sys.modules['constructs'].Construct = object
def plain(value):
    return value.strftime('%Y-%m-%dT%H:%M:%S.000Z') if isinstance(value, datetime.datetime) else str(value)
def run(text):
    made.update(options={}, statements=[], notifications=[], overrides={})
    found = {}
    exec(compile(text, 'stack.py', 'exec'), found)
    next(value for name, value in found.items() if name.endswith('Stack') and name != 'Stack')(None, 'id')
    return json.loads(json.dumps(made, default=plain))
print(json.dumps([run(text) for text in json.load(sys.stdin)]))
`;

/** Does the same with stacks in Python. */
export function runPythonStacks(python: string, texts: readonly string[]): MadeBucket[] {
  // Node stops a child whose output exceeds maxBuffer; 2 ** 30 bytes are 1 GiB for all stacks
  // together.
  const options = { input: JSON.stringify(texts), encoding: 'utf8', maxBuffer: 2 ** 30 } as const;
  // The results have the order of the texts. A stack that raises an error ends the interpreter, so
  // the call throws and there are no results for the others either.
  return JSON.parse(execFileSync(python, ['-c', standIn], options));
}
