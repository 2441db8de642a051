def lambda_handler(event: Dict[str, Any], context: Any) -> Dict[str, Any]:
    records = event.get("Records", [])
    logger.info(f"Received S3 ObjectRestore event with {len(records)} records")

    for record in records:
        bucket = record["s3"]["bucket"]["name"]
        key = urllib.parse.unquote_plus(record["s3"]["object"]["key"])
        logger.info(f"Glacier restore event: {bucket}/{key} ({record['eventName']})")

        if "Completed" in record["eventName"]:
            logger.info(f"Object restored and available: {key}")
            # Your own logic belongs here. The restored copy is there for a limited time only.

    return {"status": "success", "processed": len(records)}
