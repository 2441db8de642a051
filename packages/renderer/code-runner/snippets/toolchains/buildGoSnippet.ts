/*
 * Supplies the Go parts from which toolchainBuilder makes whole programs. A body runs inside the
 * function run, where err is already declared; it leaves its result in err, and run returns that
 * to main, which panics on a failure. print, announce and act write a call together with the check
 * of err, so that nothing is printed after a failed call. The values put into the text have to be
 * Go expressions already.
 */
import { indented, SNIPPET_DELETE_BATCH, sampleSid, toolchainBuilder } from './toolchainBuilder.ts';

/**
 * Keeps \n and \" for Go to read. A plain template would turn \n into a real line break, which a
 * Go string in double quotes can't contain.
 */
const { raw } = String;

/**
 * The download closes its file explicitly, because an error on closing can mean lost data; an
 * error of the copy takes precedence. deleteObjects cuts the keys into slices: 5 keys in batches
 * of 2 would give 0 to 2, 2 to 4 and 4 to 5. It also looks at out.Errors, since S3 reports keys
 * that failed in a reply that is otherwise a success. emptyBucket calls it for each page, so the
 * two belong together. addStatement puts the new statement in front of the list, and starts a
 * policy only if the error is NoSuchBucketPolicy.
 */
const functions = {
  download: raw`func downloadObject(ctx context.Context, client *s3.Client, bucket, key, path string) error {
	out, err := client.GetObject(ctx, &s3.GetObjectInput{Bucket: aws.String(bucket), Key: aws.String(key)})
	if err != nil {
		return err
	}
	defer out.Body.Close()
	file, err := os.Create(path)
	if err != nil {
		return err
	}
	written, err := io.Copy(file, out.Body)
	if closeErr := file.Close(); err == nil {
		err = closeErr
	}
	if err != nil {
		return err
	}
	fmt.Printf("downloaded %s/%s to %s (%d bytes)\n", bucket, key, path, written)
	return nil
}
`,
  upload: raw`func uploadFile(ctx context.Context, client *s3.Client, bucket, key, path string) error {
	file, err := os.Open(path)
	if err != nil {
		return err
	}
	defer file.Close()
	out, err := client.PutObject(ctx, &s3.PutObjectInput{Bucket: aws.String(bucket), Key: aws.String(key), Body: file})
	if err != nil {
		return err
	}
	fmt.Printf("uploaded %s to %s/%s (ETag %s)\n", path, bucket, key, aws.ToString(out.ETag))
	return nil
}
`,
  deleteObjects: raw`// DeleteObjects takes up to ${SNIPPET_DELETE_BATCH} keys in one request.
func deleteObjects(ctx context.Context, client *s3.Client, bucket string, keys []string) error {
	for start := 0; start < len(keys); start += ${SNIPPET_DELETE_BATCH} {
		end := start + ${SNIPPET_DELETE_BATCH}
		if end > len(keys) {
			end = len(keys)
		}
		objects := []types.ObjectIdentifier{}
		for _, key := range keys[start:end] {
			objects = append(objects, types.ObjectIdentifier{Key: aws.String(key)})
		}
		out, err := client.DeleteObjects(ctx, &s3.DeleteObjectsInput{
			Bucket: aws.String(bucket),
			Delete: &types.Delete{Objects: objects, Quiet: aws.Bool(true)},
		})
		if err != nil {
			return err
		}
		for _, failure := range out.Errors {
			fmt.Printf("failed to delete %s: %s\n", aws.ToString(failure.Key), aws.ToString(failure.Message))
		}
		if len(out.Errors) > 0 {
			return fmt.Errorf("%d objects were not deleted", len(out.Errors))
		}
	}
	fmt.Printf("deleted %d objects\n", len(keys))
	return nil
}
`,
  emptyBucket: raw`// Removes current objects only: a versioned bucket keeps its noncurrent versions.
func emptyBucket(ctx context.Context, client *s3.Client, bucket string) error {
	pages := s3.NewListObjectsV2Paginator(client, &s3.ListObjectsV2Input{Bucket: aws.String(bucket)})
	for pages.HasMorePages() {
		page, err := pages.NextPage(ctx)
		if err != nil {
			return err
		}
		keys := []string{}
		for _, object := range page.Contents {
			keys = append(keys, aws.ToString(object.Key))
		}
		if len(keys) > 0 {
			if err := deleteObjects(ctx, client, bucket, keys); err != nil {
				return err
			}
		}
	}
	return nil
}
`,
  addStatement: raw`// A new policy replaces the old one, so this adds the statement to those that are there.
func addStatement(ctx context.Context, client *s3.Client, bucket, sid, statement string) error {
	policy := "{\"Version\":\"2012-10-17\",\"Statement\":[" + statement + "]}"
	out, err := client.GetBucketPolicy(ctx, &s3.GetBucketPolicyInput{Bucket: aws.String(bucket)})
	var failure interface{ ErrorCode() string }
	if err == nil {
		policy = aws.ToString(out.Policy)
		start, rest, _ := strings.Cut(policy, "\"Statement\"")
		list := strings.TrimLeft(rest, ": \t\r\n")
		if !strings.HasPrefix(list, "[") {
			return errors.New("the statements of the policy are not in a list")
		}
		if !strings.Contains(policy, "\""+sid+"\"") {
			policy = start + "\"Statement\":[" + statement + "," + list[1:]
		}
	} else if !errors.As(err, &failure) || failure.ErrorCode() != "NoSuchBucketPolicy" {
		return err
	}
	_, err = client.PutBucketPolicy(ctx, &s3.PutBucketPolicyInput{Bucket: aws.String(bucket), Policy: aws.String(policy)})
	return err
}
`,
};

/** Calls the action and prints something of its reply, which is called `out`. */
const print = (call: string, statement: string) => `out, err := client.${call}
if err == nil {
${indented(statement, '\t')}
}`;

/** Calls what answers nothing but an error. */
const announce = (call: string, line: string) => `err = ${call}
if err == nil {
	fmt.Println("${line}")
}`;

/** Calls an action whose reply says nothing. */
const act = (call: string, line: string) => announce(`client.${call}`, line).replace('err =', '_, err =');

/** Writes programs for the AWS SDK for Go v2. */
export const buildGoSnippet = toolchainBuilder({
  language: 'go',
  label: 'Go',
  functions,
  // Go refuses a := that declares nothing new. So print can write out, err := because out is new,
  // while announce assigns with a plain =. act puts a blank in front for the unused reply; its
  // replace changes just the first match, which is the assignment and not the later comparison.
  bodies({ bucket, key, prefix, region, sourceBucket, sourceKey, destBucket, destKey, ...more }) {
    // The SDK takes pointers for optional fields, and aws.String makes one from a literal.
    const ofBucket = `Bucket: aws.String(${bucket})`;
    const ofObject = `${ofBucket}, Key: aws.String(${key})`;
    // Gives the call without client., which print and act put in front. For DeleteObject and
    // ofObject the result is DeleteObject(ctx, &s3.DeleteObjectInput{Bucket: aws.String("photos"),
    // Key: aws.String("a")}).
    const input = (action: string, fields = ofBucket) => `${action}(ctx, &s3.${action}Input{${fields}})`;
    // Go rejects a variable that is never used, so each statement given to print has to read out.
    // In copyObject the order of the two steps matters: QueryEscape turns a b+c into a+b%2Bc,
    // where a remaining plus can only be a blank, and the replacement then gives a%20b%2Bc.
    // createBucket puts the region into a variable because it is compared and then used as the
    // constraint, which S3 refuses for us-east-1.
    return {
      listBucketObjects: print(
        input('ListObjectsV2', `${ofBucket}, Prefix: aws.String(${prefix})`),
        raw`for _, object := range out.Contents {
	fmt.Printf("%s (%d bytes)\n", aws.ToString(object.Key), aws.ToInt64(object.Size))
}`,
      ),
      getBucketInfo: print(input('GetBucketLocation'), 'fmt.Println("location:", out.LocationConstraint)'),
      createBucket: `region := ${region}
input := &s3.CreateBucketInput{${ofBucket}}
if region != "us-east-1" {
	input.CreateBucketConfiguration = &types.CreateBucketConfiguration{
		LocationConstraint: types.BucketLocationConstraint(region),
	}
}
${print('CreateBucket(ctx, input)', raw`fmt.Printf("created: %+v\n", out)`)}`,
      deleteBucket: `// Optional and permanent: delete every object first. The bucket must be empty.
// if err := emptyBucket(ctx, client, ${bucket}); err != nil { return err }
${act(input('DeleteBucket'), 'bucket deleted')}`,
      getObject: `err = downloadObject(ctx, client, ${bucket}, ${key}, ${more.downloadPath})`,
      putObject: `err = uploadFile(ctx, client, ${bucket}, ${key}, ${more.uploadPath})`,
      deleteObject: `${act(input('DeleteObject', ofObject), 'object deleted')}
// Batch: deleteObjects(ctx, client, ${bucket}, []string{${key}, "another-key"})`,
      copyObject: `// A "+" would be read as a blank.
source := ${sourceBucket} + "/" + strings.ReplaceAll(url.QueryEscape(${sourceKey}), "+", "%20")
${print(
  input(
    'CopyObject',
    `Bucket: aws.String(${destBucket}), Key: aws.String(${destKey}), CopySource: aws.String(source)`,
  ),
  raw`fmt.Printf("copied: %+v\n", out)`,
)}`,
      getObjectUrl: `presigner := s3.NewPresignClient(client)
out, err := presigner.PresignGetObject(ctx, &s3.GetObjectInput{${ofObject}}, s3.WithPresignExpires(15*time.Minute))
if err == nil {
	fmt.Println(out.URL)
}`,
      getBucketPolicy: print(input('GetBucketPolicy'), 'fmt.Println(aws.ToString(out.Policy))'),
      putBucketPolicy: `// This statement refuses outdated encryption, and gives nobody a right.
statement := ${more.statement}
${announce(`addStatement(ctx, client, ${bucket}, "${sampleSid}", statement)`, 'policy updated')}`,
      deleteBucketPolicy: act(input('DeleteBucketPolicy'), 'policy deleted'),
      getBucketVersioning: print(input('GetBucketVersioning'), 'fmt.Println("versioning:", out.Status)'),
      getLifecycleConfiguration: print(
        input('GetBucketLifecycleConfiguration'),
        raw`fmt.Printf("lifecycle: %+v\n", out.Rules)`,
      ),
      getBucketNotifications: print(
        input('GetBucketNotificationConfiguration'),
        raw`fmt.Printf("notifications: %+v\n", out)`,
      ),
      getBucketReplication: print(
        input('GetBucketReplication'),
        raw`fmt.Printf("replication: %+v\n", out.ReplicationConfiguration)`,
      ),
    };
  },
  // Without the first line client would be unused, and the program would not compile. The error is
  // assigned and not returned, so the return at the end of run stays the single way out.
  fail: (message) => `_ = client
err = fmt.Errorf(${message})`,
  // Go also rejects unused imports. The var block covers those that depend on the operation, and
  // run uses context, config and s3 itself. fmt is in neither, so a body or its helper has to use
  // it. The first err comes from loading the configuration, and the body shares its scope, so the
  // final return sees what the body assigned. Helpers stand before run, though Go would accept
  // them in any order.
  skeleton: ({ region, functions, body }) => `package main

import (
	"bytes"
	"context"
	"errors"
	"fmt"
	"io"
	"net/url"
	"os"
	"strings"
	"time"

	"github.com/aws/aws-sdk-go-v2/aws"
	"github.com/aws/aws-sdk-go-v2/config"
	"github.com/aws/aws-sdk-go-v2/service/s3"
	"github.com/aws/aws-sdk-go-v2/service/s3/types"
)

// Keep the shared imports valid for every generated operation.
var (
	_ = bytes.NewReader
	_ = errors.New
	_ io.Reader
	_ = url.PathEscape
	_ = strings.Cut
	_ = time.Second
	_ = os.Open
	_ = aws.String
	_ types.ObjectIdentifier
)

${functions && `${functions}\n`}func run(ctx context.Context) error {
	cfg, err := config.LoadDefaultConfig(ctx, config.WithRegion(${region}))
	if err != nil {
		return err
	}
	client := s3.NewFromConfig(cfg)
${indented(body, '\t')}
	return err
}

func main() {
	if err := run(context.Background()); err != nil {
		panic(err)
	}
}
`,
});
