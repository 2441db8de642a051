s3_client = boto3.client('s3', region_name='<region>')

def get_object(bucket_name, object_key, download_path):
    """Download an object to a local file"""
    print(f"Starting get_object for {bucket_name}/{object_key} to {download_path}")
    try:
        s3_client.download_file(bucket_name, object_key, download_path)
        print(f"Downloaded {object_key} to {download_path}")
    except ClientError as e:
        print(f"Error downloading object: {e}")
        raise

# Alternative: Get object content directly
def get_object_content(bucket_name, object_key):
    """Read an object's content into memory"""
    print(f"Starting get_object_content for {bucket_name}/{object_key}")
    try:
        response = s3_client.get_object(Bucket=bucket_name, Key=object_key)
        content = response['Body'].read()
        print(f"Successfully read {len(content)} bytes.")
        return content
    except ClientError as e:
        print(f"Error getting object: {e}")
        raise

# Usage
get_object('<bucketName>', '<objectKey>', './downloaded-file')
