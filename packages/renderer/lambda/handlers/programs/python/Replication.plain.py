def lambda_handler(event: Dict[str, Any], context: Any) -> Dict[str, Any]:
    records = event.get("Records", [])
    logger.info(f"Received S3 Replication event with {len(records)} records")

    for record in records:
        bucket = record["s3"]["bucket"]["name"]
        key = urllib.parse.unquote_plus(record["s3"]["object"]["key"])

        if "Failed" in record["eventName"]:
            logger.error(f"Replication FAILED: {bucket}/{key}")
            # Your own logic belongs here, such as an alert.
        else:
            logger.info(f"Replication event: {bucket}/{key} ({record['eventName']})")

    return {"status": "success", "processed": len(records)}
