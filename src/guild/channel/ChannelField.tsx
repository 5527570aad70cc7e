import { MessageField } from "../../messages/composer/MessageField";
import { MentionMenu } from "../mentions/MentionMenu";
import { useMentionMenu } from "../mentions/useMentionMenu";

/** The composer's text, in which people and roles can be mentioned. */
export function ChannelField() {
  const menu = useMentionMenu();
  return (
    <MessageField menu={menu}>
      <MentionMenu {...menu} />
    </MessageField>
  );
}
