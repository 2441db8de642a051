# Create an S3 client
s3_client = boto3.client('s3', region_name='<region>')

def list_bucket_objects(bucket_name, prefix=''):
    """List the objects of a bucket"""
    print(f"Starting list_bucket_objects for bucket: {bucket_name}, prefix: {prefix or '(none)'}")
    try:
        print("Sending list_objects_v2 request...")
        response = s3_client.list_objects_v2(
            Bucket=bucket_name,
            Prefix=prefix,
            MaxKeys=1000
        )
        print("Successfully received response from S3.")
        objects = response.get('Contents', [])
        print(f"Found {len(objects)} objects.")
        for obj in objects:
            print(f"Key: {obj['Key']}, Size: {obj['Size']}, LastModified: {obj['LastModified']}")
        return objects
    except ClientError as e:
        print(f"Error listing objects: {e}")
        raise

# Usage
list_bucket_objects('<bucketName>', '<prefix>')
