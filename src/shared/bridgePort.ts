/**
 * What the shell hands to a bridge script. The script is a plain file that defines
 * `installBridge(port)`; the shell calls it before the page's first script runs, out of the page's reach.
 */
export interface BridgePort {
  /** Rejects with "Error invoking remote method '<channel>': <error>" when the handler fails. */
  invoke(channel: string, ...args: unknown[]): Promise<unknown>
  send(channel: string, ...args: unknown[]): void
  sendSync(channel: string, ...args: unknown[]): unknown
  /** Returns the function that ends this subscription. */
  on(channel: string, listener: (...args: any[]) => void): () => void
  /** Local path of a dropped or picked file, empty when it has none. */
  pathForFile(file: File): string
  /** Makes a value a read-only global of the page. */
  expose(name: string, value: unknown): void
}
