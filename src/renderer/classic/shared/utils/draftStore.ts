// Publishes nothing: drafts are the composer's. The start-up list loads it ahead of the update checker.
export {}
