interface Message {
  type: string
}

/** A plug-in's talk with the program that started the runtime. */
export function openHostChannel<FromChild extends Message, ToChild extends Message>() {
  return {
    send: (message: FromChild) => void process.send?.(message),
    hear(type: ToChild['type'], handle: (message: ToChild) => void): void {
      process.on('message', (message: ToChild | null) => {
        if (message?.type === type) handle(message)
      })
    },
  }
}
