def lambda_handler(event: Dict[str, Any], context: Any) -> Dict[str, Any]:
    records = event.get("Records", [])
    logger.info(f"Received S3 ObjectTagging event with {len(records)} records")

    for record in records:
        bucket = record["s3"]["bucket"]["name"]
        key = urllib.parse.unquote_plus(record["s3"]["object"]["key"])
        logger.info(f"Tagging event: {bucket}/{key} ({record['eventName']})")

        if "Put" in record["eventName"]:
            response = s3_client.get_object_tagging(Bucket=bucket, Key=key)
            logger.info(f"New tags: {response.get('TagSet', [])}")
            # Your own logic belongs here.

    return {"status": "success", "processed": len(records)}
