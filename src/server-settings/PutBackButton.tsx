/** Under a text that somebody else has changed since the user typed his own over it. */
export function PutBackButton({ onPress }: { onPress: () => void }) {
  return (
    <button type="button" className="btn-link server-put-back" onClick={onPress}>
      Вернуть мой текст
    </button>
  );
}
