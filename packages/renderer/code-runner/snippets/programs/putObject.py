s3_client = boto3.client('s3', region_name='<region>')

def put_object(bucket_name, object_key, file_path):
    """Upload a local file"""
    print(f"Starting put_object: Uploading {file_path} to {bucket_name}/{object_key}")
    try:
        s3_client.upload_file(file_path, bucket_name, object_key)
        print(f"Uploaded {file_path} to {bucket_name}/{object_key}")
    except ClientError as e:
        print(f"Error uploading object: {e}")
        raise

# Alternative: Put object from bytes
def put_object_from_bytes(bucket_name, object_key, data, content_type='application/octet-stream'):
    """Upload bytes from memory"""
    print(f"Starting put_object_from_bytes to {bucket_name}/{object_key}")
    try:
        s3_client.put_object(
            Bucket=bucket_name,
            Key=object_key,
            Body=data,
            ContentType=content_type
        )
        print(f"Uploaded data to {bucket_name}/{object_key}")
    except ClientError as e:
        print(f"Error uploading object: {e}")
        raise

# Usage
put_object('<bucketName>', '<objectKey>', './file-to-upload')
