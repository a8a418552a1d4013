// Runs no extension yet. It ends without a response, which its caller takes for a failed run.
int main() { return 0; }
