/*
 * Checks how a Lambda form turns into a stored project and back, how a project is validated and
 * how it is fingerprinted. Most cases start from `formWith`, pass through `toLambdaProject` and
 * look at the result, so they cover the conversion along with the function under test.
 */
import { expect, test } from 'vitest';
import { type LambdaBuilderForm, lambdaBuilderDefaults } from '../form/lambdaBuilderForm.ts';
import { fromLambdaProject, type LambdaProject, toLambdaProject } from './lambdaProject.ts';
import { canonicalJson, lambdaProjectFingerprint } from './projectFingerprint.ts';
import { validateFunctionName, validateLambdaProject } from './validateLambdaProject.ts';

/**
 * The default form with a name, a bucket and a region filled in. Later properties win, so a case
 * can override these three as well.
 */
const formWith = (more: Partial<LambdaBuilderForm> = {}): LambdaBuilderForm => ({
  ...lambdaBuilderDefaults(),
  functionName: 'thumbs',
  bucketName: 'photos',
  region: 'eu-west-1',
  ...more,
});

test('a draft brings back all that was filled in', () => {
  // The spaces in ' 200 ' and in the prefix are deliberate: a draft has to keep values exactly as
  // typed.
  const form = formWith({
    runtime: 'python3.12',
    eventCategory: 'Tagging',
    eventTypes: ['s3:ObjectTagging:Put', 's3:ObjectCreated:*'],
    prefix: 'my photos/',
    memorySize: 512,
    enablePowertools: false,
    enableXray: false,
    iacFormat: 'sam-yaml',
    executionRoleMode: 'existing',
    existingRoleArn: 'arn:aws:iam::123456789012:role/thumbs',
    existingRoleSource: 'picker',
    pythonRequirements: 'pillow',
    environment: [{ key: 'SIZE', value: ' 200 ' }],
    triggerMode: 'sqs',
    publishVersion: true,
  });
  // Going through JSON text does what storing does: properties that are undefined get lost, and
  // the form must come back equal all the same.
  const stored = JSON.parse(JSON.stringify(toLambdaProject(form)));
  expect(fromLambdaProject(stored)).toEqual(form);
  // These two answers are not part of a draft. They are set to true before saving, yet the form
  // comes back with their defaults, so the user is asked again.
  const asked = { ...form, acknowledgeRecursionRisk: true, sqsPurgeLeftoverQueue: true };
  expect(fromLambdaProject(toLambdaProject(asked))).toEqual(form);
});

test('a damaged draft brings back what is left of it', () => {
  // The bucket is the one field that every damaged draft below still has, unless the case replaces
  // `trigger`.
  const blank = { ...lambdaBuilderDefaults(), bucketName: 'photos' };
  const read = (project: object) =>
    fromLambdaProject({
      schemaVersion: 1,
      id: 'x',
      trigger: { bucketName: 'photos' },
      ...project,
    } as LambdaProject);
  expect(read({})).toEqual(blank);
  const extras = {
    environment: [null, { key: 'A', value: '1' }],
    vpcSubnetIds: [],
    extraActions: null,
    aliasName: 'x',
  };
  // Each field is judged by itself: a name of the wrong type and a null runtime fall back to their
  // defaults, while the timeout of 5 beside them is kept. In the extras, the null row goes and the
  // good one stays.
  const damaged = { function: { name: 7, runtime: null, timeout: 5 }, iam: { strategy: 'reuse' }, extras };
  expect(read(damaged)).toEqual({
    ...blank,
    timeout: 5,
    environment: [{ key: 'A', value: '1' }],
    aliasName: 'x',
    executionRoleMode: 'existing',
    existingRoleSource: 'picker',
  });
  // Events that are null give an empty list and not the default one, and parts that are no objects
  // must not make the reading throw.
  expect(read({ trigger: { events: null }, iam: null, extras: 'x' })).toMatchObject({ eventTypes: [] });
});

test('a project names what Lambda is told', () => {
  // Covers a name with spaces around it, one that is blank and one that occurs twice. The first is
  // trimmed, the second is dropped, and of the two SIZE rows the later wins with '2'.
  const environment = [
    { key: ' LOG_LEVEL ', value: 'DEBUG' },
    { key: ' ', value: 'nothing' },
    { key: 'SIZE', value: '1' },
    { key: 'SIZE', value: '2' },
  ];
  expect(toLambdaProject(formWith({ environment }), { editedCode: 'code' })).toMatchObject({
    id: 'photos:thumbs',
    function: {
      handler: 'index.handler',
      environment: {
        LOG_LEVEL: 'DEBUG',
        POWERTOOLS_METRICS_NAMESPACE: 'S3Events',
        POWERTOOLS_SERVICE_NAME: 'thumbs',
        SIZE: '2',
      },
    },
    source: { mode: 'editor', code: 'code' },
    iam: { strategy: 'create', roleName: 'thumbs-role' },
  });
  // A zip path decides the mode even when there is edited code, but the code is kept in the
  // project.
  const zipped = toLambdaProject(formWith({ customZipPath: '/a.zip' }), { editedCode: 'code' });
  expect(zipped.source).toEqual({ mode: 'zip', code: 'code', zipPath: '/a.zip' });
});

test.each<[Partial<LambdaBuilderForm>, string[]]>([
  [{ memorySize: 128, timeout: 900 }, []],
  [{ memorySize: 10_241, timeout: 0 }, ['function.memorySize', 'function.timeout']],
  [
    { functionName: 'x'.repeat(65), eventTypes: [], region: '' },
    ['function.name', 'trigger.region', 'trigger.events'],
  ],
  [{ executionRoleMode: 'existing' }, ['iam.roleArn']],
  [{ executionRoleMode: 'existing', existingRoleArn: 'thumbs' }, ['iam.roleArn']],
])('%j has these faults: %j', (more, paths) => {
  // The numbers lie at the limits: 128 MB and 900 seconds pass, while 10,241 MB, 0 seconds and a
  // name of 65 characters do not.
  const { valid, issues } = validateLambdaProject(toLambdaProject(formWith(more)));
  // The order of the paths is compared too, so the validator has to report its issues in a fixed
  // order.
  expect(issues.map(({ path }) => path)).toEqual(paths);
  expect(valid).toBe(paths.length === 0);
});

test('a function has a name that Lambda takes', () => {
  expect(validateFunctionName('my_func-1')).toEqual({ valid: true });
  // `Object` gives a value typed as any, so `error` can be read without first narrowing the result
  // to the invalid case.
  const errorOf = (name: string) => Object(validateFunctionName(name)).error;
  expect(errorOf('')).toBe('Function name is required');
  expect(errorOf('x'.repeat(65))).toBe('Function name must be 64 characters or less');
  expect(errorOf('a.b')).toBe('Function name can only contain letters, numbers, hyphens, and underscores');
});

test('equal projects have one fingerprint, whatever the order of their parts', () => {
  // Keys are sorted, but arrays keep their order. An undefined value is written out as a word, so
  // the text serves for comparison and is not always valid JSON.
  expect(canonicalJson({ b: 1, a: [true, null, 'x'], c: undefined })).toBe(
    '{"a":[true,null,"x"],"b":1,"c":undefined}',
  );
  // The marks of these texts are known for 32-bit FNV-1a.
  expect(lambdaProjectFingerprint(1)).toBe('lambda-project-v1-340ca71c');
  const project = toLambdaProject(formWith());
  // Turns round only the outermost keys, which is enough to change what plain `JSON.stringify`
  // would give.
  const turned = Object.fromEntries(Object.entries(project).reverse());
  expect(lambdaProjectFingerprint(turned)).toBe(lambdaProjectFingerprint(project));
  // The counterpart: a change in content, here the edited code, has to change the fingerprint.
  expect(lambdaProjectFingerprint(toLambdaProject(formWith(), { editedCode: 'x' }))).not.toBe(
    lambdaProjectFingerprint(project),
  );
});
